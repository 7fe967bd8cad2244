const secret = /^(pwd|password|verifyCode)$/i
/** Calls whose `data` is the code that was sent to the member's phone. */
const sendsCode = /\/(SendMessageCenterSms|SendWxMsg)$/

const masked = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(masked)
  if (!value || typeof value !== 'object') return value
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [name, secret.test(name) && field ? '***' : masked(field)]),
  )
}

/** A copy of a call's values for the log, without passwords and codes. The values that go out stay as they are. */
export function maskSecrets(address: string, value: unknown) {
  const copy = masked(value)
  if (!sendsCode.test(address) || !(copy as { data?: unknown } | null)?.data) return copy
  return { ...(copy as object), data: '***' }
}
