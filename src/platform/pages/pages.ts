import { nextTick, watch } from 'vue'
import { dialogs, openDialogs } from '../feedback/dialogs'
import { loadingText, stopWaiting } from '../feedback/loading'
import { toast } from '../feedback/toast'
import { isOutdated, takeNewVersion } from '../newVersion'
import { stored } from '../stored'
import { parseAddress } from './address'
import { BrowserHistory } from './history'
import { layers } from './layers'
import { registerOtherPages, findPage, type PageDefinition } from './registry'
import { PageStack, type Page, type SavedPage, type StackHooks } from './stack'

/** The open pages of this window, restored after a reload. */
export const pageStack = stored<SavedPage[]>('pageStack', { in: 'session', until: 'removed' })

type Admit = (page: PageDefinition, address: string) => string | undefined

let admit: Admit | undefined
let history: BrowserHistory | undefined

/**
 * Offers a reload when the server has a newer version of the app, since the files of this version no longer exist.
 * Returns whether there is a newer version.
 */
async function offerReload() {
  if (!(await isOutdated())) return false
  const loadsAnew = await dialogs.confirm({
    title: '应用已更新',
    content: '此窗口还是旧版本，重新加载后才能继续。没有完成的销售和盘点会保留。',
    confirmText: '重新加载',
  })
  // Where there is a service worker, a reload alone would load the same version again.
  if (loadsAnew && !takeNewVersion()) location.reload()
  return true
}
const tellUnloaded = async () => (await offerReload()) || toast('页面加载失败，请检查网络后重试')

const hooks: StackHooks = {
  admit: (page, address) => admit?.(page, address),
  failed: (reason) => (reason === 'unknown' ? toast('页面不存在') : void tellUnloaded()),
  changed() {
    pageStack.set(root.pagesToSave())
    void history?.follow()
  },
}
const root = new PageStack(hooks)
watch(layers, () => void history?.follow(), { flush: 'sync' })

/** The page that the user works on: in a split view the top page of the pane that was opened last. */
function current(page = root.top): Page | undefined {
  const tops = [...(page?.panes.values() ?? [])].map((pane) => pane.top).filter((top) => top !== undefined)
  if (!tops.length) return page
  return current(tops.reduce((last, top) => (top.id > last.id ? top : last)))
}

const countSteps = (stack: PageStack): number =>
  stack.pages.reduce((sum, page) => sum + 1 + [...page.panes.values()].reduce((n, pane) => n + countSteps(pane), 0), 0)

/** The system's "back": a key, a gesture or the browser's button. */
async function systemBack() {
  // Work under the mask must not be interrupted, but "back" can close its dialogs.
  if (loadingText.value !== undefined && !openDialogs.length) return stopWaiting.value?.()
  const layer = layers[layers.length - 1]
  if (layer) return layer.close()
  const page = current()
  if (page && page.definition.style.popGesture !== 'none') await page.stack.back()
}

const sameRoute = (one: string, other: string) => parseAddress(one).route === parseAddress(other).route

/** The address to show in the address bar: the top page's, in a split view that of its right pane. */
function shownAddress(saved: SavedPage[] = []): string {
  const top = saved[saved.length - 1]
  return top?.panes?.right ? shownAddress(top.panes.right) : (top?.address ?? '')
}

/** After a reload the address bar may still show an older page than the saved stack. */
const isReload = () =>
  (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming | undefined)?.type === 'reload'

/** Encodes an address as the browser does, such as Chinese characters. */
const asHash = (address: string) => new URL(`#/${address}`, location.href).hash.slice(2)

export const pages = {
  /**
   * The stack that fills the screen. Within a page use the page's own stack, because the page may be in a pane of a
   * split view.
   */
  root,
  current,

  /**
   * Opens a page whose address comes from the app or its back end, such as a menu entry. Only web pages opened like this get
   * the user's token, because nobody has checked the address of a link from outside.
   */
  openOwn: (address: string) => root.open(address, { byApp: true }),

  /** Sets the check that decides for every page whether it may open. Called once, by the room that knows the signed-in user. */
  guard(decide: Admit) {
    admit = decide
  },

  /** A pane of a split view. After a reload it still has its pages. */
  pane(page: Page, name: 'left' | 'right') {
    if (!page.panes.has(name)) page.panes.set(name, new PageStack(hooks, page))
    return page.panes.get(name)!
  },

  /** Restores the pages from before a reload, or opens the requested address above the first page. */
  async start(firstAddress: string) {
    // Parts of a page, such as the keypad for amounts, have separate files, and would be missing without any message.
    addEventListener('vite:preloadError', () => void offerReload())
    const requestedAddress = location.hash.replace(/^#\/?/, '')
    const savedPages = pageStack.get()
    const { route } = parseAddress(requestedAddress)
    const isKnown = !requestedAddress || !!findPage(route) || (await registerOtherPages())
    const page = findPage(route)
    const instead = page && admit?.(page, requestedAddress)
    if (instead) await root.relaunch(instead)
    else if (
      savedPages?.length &&
      (!requestedAddress || isReload() || requestedAddress === asHash(shownAddress(savedPages)))
    )
      await root.restore(savedPages)
    else if (page) {
      await root.restore(
        (sameRoute(requestedAddress, firstAddress) || page.tab
          ? [requestedAddress]
          : [firstAddress, requestedAddress]
        ).map((address) => ({
          address: parseAddress(address).full,
        })),
      )
    }
    if (!root.pages.length) await root.relaunch(firstAddress)
    if (requestedAddress && !page) hooks.failed(isKnown ? 'unknown' : 'notLoaded', requestedAddress)
    await nextTick()
    history = new BrowserHistory({
      depth: () => countSteps(root) + layers.length,
      address: () => shownAddress(root.pagesToSave()),
      back: systemBack,
      open: (address) => root.open(address),
    })
    await history.follow()
  },
}
