/** The rules for a typed account, with the device's group and the sign-in host. */

/** The group in an account name: the part after the first "@", up to a second "@". */
export const groupOf = (username: string) => username.split('@')[1] ?? ''

/** The group's code without "@" and ".com", by which the tenants are looked up. */
export const lookupKey = (groupCode: string) => groupCode.replace('@', '').replace('.com', '').replace('.COM', '')

/** The account name for the sign-in host. A name without a group gets the device's group, and blanks are removed. */
export function fullAccount(username: string, groupCode: string) {
  const full = username.includes('@') || !groupCode ? username : `${username}@${groupCode.replace('@', '')}`
  return full.replace(/\s/g, '')
}

export const isAccount = (account: string) => /\.com$/i.test(account)
export const isPhone = (phone: string) => /^1[3456789]\d{9}$/.test(phone)

/** The initial text of the name field: the last user's name, without its group. */
export const shownName = (userCode = '') => (userCode.startsWith('@') ? userCode : userCode.split('@')[0])
