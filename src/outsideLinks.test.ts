import { beforeEach, expect, test, vi } from 'vitest'
import { openEntry } from '@/components/openEntry'
import { pages } from '@/platform'
import { settings } from '@/api'
import { openPage } from '#test/openPage'
import '@/pages/webPages/entry/H5EntryPage.vue'
import '@/pages/webPages/container/WebviewContainerPage.vue'

beforeEach(() => {
  // The test's browser would look for the website in the network.
  ;(
    window as unknown as { happyDOM: { settings: { disableIframePageLoading: boolean } } }
  ).happyDOM.settings.disableIframePageLoading = true
  settings.trustedHosts = ['https://chain.test']
})
/** The frame's address without the time, whose digits may be those of a secret. */
const frame = () => document.querySelector('iframe')!.src.replace(/\b[tv]=\d+/, '')
const secrets = /token=(Bearer%20)?T|101|%E5%BC%A0/i

test.each([
  ['a report', { finerptUrl: 'https://chain.test/a?id=5', isFinerpt: 3 }],
  ['a page of the chain', { finerptUrl: 'https://chain.test/#/a' }],
])(
  '%s gets the token if opened from the menu, even after a reload, but not if opened by link',
  async (_what, entry) => {
    const page = await openPage('pages/userXieyi/userXieyi')
    await openEntry(entry, 'r')
    const { address } = pages.root.top!
    await vi.waitFor(() => expect(frame()).toMatch(secrets))
    await pages.root.restore(JSON.parse(JSON.stringify(pages.root.pagesToSave())))
    await vi.waitFor(() => expect(frame()).toMatch(secrets))

    await pages.root.back()
    await pages.root.open(`${address}&title=${encodeURIComponent('门店助手 登录')}&byApp=true`)
    await vi.waitFor(() => expect(frame()).toContain('https://chain.test/'))
    expect(frame()).not.toMatch(secrets)
    expect(page.text()).toContain('chain.test')
    expect(page.text()).not.toContain('登录')
    page.close()
  },
)
