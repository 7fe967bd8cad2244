/** The rules for a typed account, with the device's group and the sign-in host. */

/** The part after the first "@", up to a second one. */
export const groupOf = (username: string) => username.split('@')[1] ?? ''

/** The tenants are looked up without the code's "@" and ".com". */
export const lookupKey = (groupCode: string) => groupCode.replace('@', '').replace('.com', '').replace('.COM', '')

/** The name that the sign-in host knows: a name without a group gets the device's; blanks go. */
export function fullAccount(username: string, groupCode: string) {
  const full = username.includes('@') || !groupCode ? username : `${username}@${groupCode.replace('@', '')}`
  return full.replace(/\s/g, '')
}

export const isAccount = (account: string) => /\.com$/i.test(account)
export const isPhone = (phone: string) => /^1[3456789]\d{9}$/.test(phone)

/** The first text of the name field: the last name, without its group. */
export const shownName = (userCode = '') => (userCode.startsWith('@') ? userCode : userCode.split('@')[0])
