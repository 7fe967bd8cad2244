import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { noConnection, openPage, plain } from '#test/openPage'
import './PartnerPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => {
  // The test's browser would look for the partner in the network.
  ;(
    window as unknown as { happyDOM: { settings: { disableIframePageLoading: boolean } } }
  ).happyDOM.settings.disableIframePageLoading = true
  Object.assign(settings, {
    chainGateway: 'https://chain.test',
    partnerHosts: ['https://w.test'],
    partnerSource: 'demo',
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
})
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

const asks = 'WanDianZhang/getToken'
const token = (name: string, seconds: number, more = {}) =>
  plain({
    code: 200,
    data: {
      token: name,
      tokenExpirationTimestamp: Date.now() + seconds * 1000,
      refreshExpirationTimestamp: Date.now() + 3_600_000,
    },
    ...more,
  })
const open = (first: unknown, link = 'https://w.test/a?x=1&y=2', byApp = true) =>
  openPage(`pages/webviewContainerWdz/webviewContainerWdz?link=${link}`, { replies: { [asks]: first }, byApp })
const frame = () => document.querySelector('iframe')
function post(data: unknown, origin = 'https://w.test') {
  window.dispatchEvent(new MessageEvent('message', { data, origin, source: frame()!.contentWindow as Window }))
  return vi.advanceTimersByTimeAsync(1)
}

test('a partner’s site gets a token of its own, but neither another site nor a link does', async () => {
  page = await open(token('W1', 900))
  expect(frame()!.src).toMatch(/^https:\/\/w\.test\/a\?x=1&y=2&token=W1&source=demo&t=\d+$/)
  expect(page.requests.find(({ name }) => name === asks)).toMatchObject({
    fields: { token: 'T', appWdz: 'true' },
    headers: { Router: 'appWdz' },
  })
  page.close()
  page = await open(token('W1', 900), 'https://elsewhere.test/')
  expect([page.sent(asks), frame()]).toEqual([[], null])
  expect(page.text()).toContain('不属于合作方')
  page.close()
  page = await open(token('W1', 900), undefined, false)
  expect([page.sent(asks), frame()]).toEqual([[], null])
})

test.each([
  ['181 s left', 781, 1],
  ['179 s left', 779, 2],
])(
  'a partner’s token with %s at the check is renewed only if that is under three minutes',
  async (_case, seconds, times) => {
    page = await open(token('W1', seconds))
    await vi.advanceTimersByTimeAsync(600_000)
    expect(page.sent(asks)).toHaveLength(times)
  },
)

test('a partner’s site stays open offline while its token lives, and a refusal leads to sign-in', async () => {
  page = await open(token('W1', 900))
  page.replies[asks] = noConnection()
  await post([{ type: 'tokenExpired' }], 'https://evil.test')
  expect(page.sent(asks)).toHaveLength(1)
  await post([{ type: 'tokenExpired' }])
  expect(page.sent(asks)).toHaveLength(2)
  expect(page.text()).not.toContain('登录已过期')
  page.replies[asks] = token('W2', 900)
  await vi.advanceTimersByTimeAsync(12_100)
  expect(frame()!.src).toContain('token=W2')
  // The partner's code for success is a number.
  page.replies[asks] = token('W3', 900, { code: '200' })
  await post([{ type: 'tokenExpired' }])
  expect(page.text()).toContain('您的登录已过期，请重新登录')
})
