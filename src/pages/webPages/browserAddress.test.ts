import { beforeEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'

beforeEach(() => {
  // The test's browser would look for the site in the network.
  ;(
    window as unknown as { happyDOM: { settings: { disableIframePageLoading: boolean } } }
  ).happyDOM.settings.disableIframePageLoading = true
})

test.each([
  ['a report', 'pages/webviewContainer/webviewContainer?link=https://erp.test/report', 'token=T'],
  ['a page of the chain', 'pages/h5Entry/h5Entry?src=https://erp.test/h5', 'accessToken=Bearer'],
])("%s is opened with the user's token, but its link for the browser has none", async (_what, route, token) => {
  const storage = { token: 'T', aliToken: 'Bearer T' }
  const page = await openPage(route, { byApp: true, storage })
  expect(document.querySelector('iframe')!.src).toContain(token)
  const link = [...document.querySelectorAll('a')].find((one) => one.textContent === '浏览器打开')!
  expect(link.href).toContain('https://erp.test/')
  expect(link.href).not.toMatch(/token=[^&]/i)
  page.close()
})
