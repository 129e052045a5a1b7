-- Ends each call that sends a message of more than 64 KB. The backend would refuse the message (MaxRequestBytes), but
-- gRPC collects it whole before.
local Longest = 64 * 1024
local Limit = { id = "message-limit", flags = filter.FLT_CFG_FL_HTX }
Limit.__index = Limit

function Limit:new()
  return setmetatable({ head = "", left = 0 }, Limit)
end

-- HAProxy 3.0 holds back answers for 5 s if the filter is only registered for requests.
function Limit:start_analyze(_, channel)
  filter.register_data_filter(self, channel)
end

-- The data comes in parts, which can begin and end anywhere in a message.
function Limit:http_payload(_, part)
  if part:is_resp() then return end
  local data, at = part:body() or "", 1
  while at <= #data do
    if self.left > 0 then
      local here = math.min(self.left, #data - at + 1)
      self.left, at = self.left - here, at + here
    else  -- Five bytes come before each message. The last four are its length.
      self.head = self.head .. data:sub(at, at)
      at = at + 1
      if #self.head == 5 then self.left, self.head = string.unpack(">I4", self.head, 2), "" end
      if self.left > Longest then error("a message of " .. self.left .. " bytes") end
    end
  end
end

core.register_filter("message-limit", Limit, function(limit) return limit end)
