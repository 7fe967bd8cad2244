import { expect, test } from 'vitest'
import { openPage, plain } from '#test/openPage'

test("the operator's legal text opens without a sign-in, and can be loaded again after a failure", async () => {
  const page = await openPage('pages/userXieyi/userXieyi', {
    user: null,
    replies: { 'legal/userXieyi.html': plain('', 503) },
  })
  expect(page.text()).toContain('用户协议')
  page.replies['legal/userXieyi.html'] = plain('<p>第一条</p>')
  await page.tap('重试')
  await expect.poll(() => page.text()).toContain('第一条')
  page.close()
})
