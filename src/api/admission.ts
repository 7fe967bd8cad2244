import type { UserInfo } from '@/store'
import { call } from './call'
import type { RequestOptions } from './client'
import { ServerError } from './errors'
import { useTexts } from './texts'

/** A shop may require a code, sent to its phone, before it lets a user in. */
export interface ShopCheck {
  allowLogin: boolean
  mobile: string
}

/** Asks who the user is, and whether the user's shop allows the sign-in; `shopCheck` is set when it doesn't yet. */
export async function askAdmission(options: RequestOptions): Promise<{ record: UserInfo; shopCheck?: ShopCheck }> {
  const unknownUser = () => new ServerError(useTexts()('login.retailLogin012', '获取用户信息失败！'))
  const record = await call.get<UserInfo | null>('basicPort', 'OuManagement/GetWithCurrentUser', undefined, options)
  if (!record) throw unknownUser()
  if (record.platformType !== 2) return { record }
  const shopCheck = await call.post<ShopCheck | null>('basicPort', 'ShopLoginConfig/CheckShopLogin', undefined, options)
  if (!shopCheck) throw unknownUser()
  return shopCheck.allowLogin ? { record } : { record, shopCheck }
}

/** A sign-in is remembered for less than seven days; both dates are written YYYY/MM/DD. */
export function isRemembered(valid: string | undefined, today: string) {
  if (!valid) return false
  return Math.abs(Date.parse(today) - Date.parse(valid)) < 7 * 86_400_000
}
