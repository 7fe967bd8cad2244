import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { prepareSession, registerEnglish, session } from '@/api'
import { events, hideToast, pages } from '@/platform'
import { openDialogs } from '@/platform/feedback/dialogs'
import { layers } from '@/platform/pages/layers'
import FeedbackHost from '@/platform/FeedbackHost.vue'
import PageStackView from '@/platform/PageStackView.vue'
import { registerAllPages } from '@/routes'
import { state, updateToday, type UserInfo } from '@/store'
import { playBackEnd, type Others, type Replies } from './backEnd'
import { storage } from './storage'

export * from './backEnd'

export const officeUser: UserInfo = {
  id: 3,
  groupId: 1,
  groupCode: 'demo.com',
  ouId: 3,
  ouName: '示范零售',
  ouCode: 'DEMO',
  userId: 101,
  userName: '张文',
  userCode: 'office',
  userType: 1,
  platformType: 1,
  timeZoneId: 8,
  employeeId: 1001,
  employeeCode: 'E1001',
}
export const storeUser: UserInfo = { ...officeUser, userId: 102, userName: '李敏', platformType: 2 }
export const customerUser: UserInfo = { ...officeUser, userId: 104, userName: '陈晨', userType: 2, platformType: 5 }

registerAllPages()
registerEnglish(async () => (await import('@/english')).english)
localStorage.setItem('appLanguage', '"zh-Hans"')
prepareSession()

interface Options {
  /** What the device keeps, by name. */
  storage?: Record<string, unknown>
  replies?: Replies
  /** A back end with its own replies, such as the sandbox, and the token that it has issued. */
  backEnd?: { answer: Others; token: string }
  /** Who is signed in; `null` for nobody. */
  user?: UserInfo | null
  handed?: unknown
  /** Opened by the app itself, not by a link. */
  byApp?: boolean
}

export const visible = (element: Element): boolean =>
  !element.closest('[style*="display: none"]') && !element.closest('[hidden]')

const textOf = (node: Node): string => {
  if (!(node instanceof Element)) return node.nodeType === Node.TEXT_NODE ? node.textContent! : ''
  if (node.tagName === 'WBR' || !visible(node)) return ''
  return ` ${[...node.childNodes].map(textOf).join('')} `
}

/** Resolves when the last page has finished its work, since its messages must not appear in the next test. */
let ending: Promise<unknown> | undefined
afterEach(() => ending)

/** Runs the real page with the real page stack and API client. Only the back end is replaced. */
export async function openPage(route: string, options: Options = {}) {
  await ending
  // The test may have set its own date.
  updateToday()
  storage.clear()
  const user = options.user === undefined ? officeUser : options.user
  const token = options.backEnd?.token ?? 'T'
  const aliToken = `Bearer ${token}`
  storage.set('apiUrl', {
    baseIP: 'https://erp.test',
    loginIP: 'https://login.test',
    pictrueIP: 'https://pictures.test',
  })
  if (user) {
    storage.set('USER_INFO', user)
    storage.set('token', token)
    storage.set('aliToken', aliToken)
    for (const key of ['ouId', 'ouName', 'userId', 'userName', 'platformType'] as const) storage.set(key, user[key])
  }
  session.user.value = user ?? undefined
  session.signedIn.value = !!user
  // Clears what was known about the user of the last test, as every sign-in does.
  state.buttonPermissionMap = {}
  state.POSforCRMParameter = { reuestUrl: '', MembershipSystem: '' }
  events.emit('TOKEN_UPDATED', { token, aliToken, refresh: false })
  for (const [name, value] of Object.entries(options.storage ?? {})) storage.set(name, value)
  const usual = { 'Language/GetLanguageTextsOfModule': {}, 'BasParaConfig/GetParasByCodes': [] }
  const backEnd = playBackEnd({ ...(!options.backEnd && usual), ...options.replies }, options.backEnd?.answer)

  const screen = mount(
    defineComponent(() => () => [h(PageStackView, { stack: pages.root }), h(FeedbackHost)]),
    { attachTo: document.body },
  )
  await pages.root.relaunch(route, { handed: options.handed, byApp: options.byApp })
  await flushPromises()

  const elements = () => [...document.body.querySelectorAll('*')].filter(visible)

  /** The smallest visible element with this text. An exact match is preferred to an element with a longer text. */
  function find(text: string): HTMLElement {
    const named = elements().filter((element) => {
      const label = element.getAttribute('aria-label') ?? element.getAttribute('placeholder')
      return label === text || element.textContent?.trim() === text
    })
    const found = named.length ? named : elements().filter((element) => element.textContent?.includes(text))
    const best = found[found.length - 1]
    if (!best) throw new Error(`"${text}" is not on the screen:\n${document.body.textContent}`)
    return best as HTMLElement
  }

  /** Like `find`, but returns undefined if nothing is found, since a dialog may appear a moment after the tap. */
  function findNow(text: string) {
    try {
      return find(text)
    } catch {
      return undefined
    }
  }

  /** Waits until a page that a tap has opened has loaded its code. */
  async function arrived() {
    while (pages.root.opening) await new Promise((resolve) => setTimeout(resolve, 5))
    await flushPromises()
  }

  return {
    ...backEnd,
    stack: pages.root,
    find,
    /** Everything that can be read now. */
    text: () => textOf(document.body).replace(/ +/g, ' ').trim(),
    /** Taps these texts, one after the other. */
    async tap(...texts: string[]) {
      for (const text of texts) {
        const button = findNow(text) ?? (await vi.waitFor(() => find(text)))
        button.click()
        await flushPromises()
        await arrived()
      }
    },
    /** Types into the field with this placeholder or label. */
    async type(field: string, text: string) {
      const found = find(field)
      const input = (
        found.matches('input, textarea') ? found : found.querySelector('input, textarea')
      ) as HTMLInputElement
      input.value = text
      input.dispatchEvent(new Event('input', { bubbles: true }))
      input.dispatchEvent(new Event('change', { bubbles: true }))
      await flushPromises()
    },
    /** Scrolls a list, which asks for more after the frame. */
    async scroll(list = document.querySelector('.app-list, .app-table')!) {
      list.dispatchEvent(new Event('scroll'))
      await new Promise((resolve) => setTimeout(resolve, 5))
      await flushPromises()
    },
    async settle() {
      await flushPromises()
    },
    close() {
      screen.unmount()
      // Closes all pages, so that the next test begins with an empty screen.
      pages.root.clear()
      vi.unstubAllGlobals()
      // Removes open dialogs, which nobody will answer any more.
      openDialogs.splice(0)
      layers.splice(0)
      ending = backEnd.finish().then(hideToast)
    },
  }
}
