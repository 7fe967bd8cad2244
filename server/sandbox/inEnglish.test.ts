import { expect, test } from 'vitest'
import { createServer } from '../app'
import { inChinese, inEnglish } from './inEnglish'
import { paymentMethods } from './till/tills'

test("English payment names are turned back into Chinese, but names that users typed aren't", () => {
  for (const { paymentName } of paymentMethods)
    expect(inChinese('paymentName', inEnglish(paymentName))).toBe(paymentName)
  expect(inChinese('name', 'Sale')).toBe('Sale')
})

test.each([
  ['en-US,en;q=0.9,zh;q=0.8', 'Store manager'],
  ['zh-TW,en;q=0.5', '店长'],
  ['*', '店长'],
  ['', '店长'],
])('a browser with the languages "%s" is shown the demo account "%s"', async (language, title) => {
  const answer = await createServer({}).app.request('/settings.json', { headers: { 'Accept-Language': language } })
  expect((await answer.json()).demoAccounts[0].title).toBe(title)
})
