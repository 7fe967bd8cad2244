import { expect, vi } from 'vitest'
import { memberShop } from './member'
import type { Replies } from './openPage'
import { openTill, page } from './tillPage'

export { page }
/** Opens a till at which members can be signed in. */
export const open = (replies: Replies = {}, storage?: Record<string, unknown>) =>
  openTill({ ...memberShop, ...replies }, storage)

export const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
export async function enter(code: string) {
  // Waits, because otherwise the code would count as the same piece scanned twice.
  await new Promise((resolve) => setTimeout(resolve, 320))
  await page.type('扫描或输入条码', code)
  await page.tap('查询')
}
export async function join(code: string) {
  await page.tap('卡号/手机号登入')
  await page.type('请录入会员卡号或手机号', code)
  await page.tap('确定')
}
