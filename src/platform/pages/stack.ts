import { markRaw, shallowReactive, shallowRef } from 'vue'
import { device } from '../device'
import { parseAddress, type PageQuery } from './address'
import { registerOtherPages, findPage, loadPage, type PageDefinition } from './registry'

export interface Page {
  id: number
  /** Route and query, as in the address bar. */
  address: string
  route: string
  query: PageQuery
  definition: PageDefinition
  stack: PageStack
  /** The panes of a split view in this page: "left" covers the page's own content, "right" is shown beside it. */
  panes: Map<string, PageStack>
  /** Called before the page is left. If one returns false, the page stays open. */
  leaveGuards: Set<() => boolean | Promise<boolean>>
  /** Each function returns whether something on the page isn't saved yet. */
  holds: Set<() => boolean>
  /** Values from the page that opened this one that don't fit into an address, such as rights. */
  handed: unknown
  /**
   * Whether the app itself opened the page, not a link from outside. Only then may a web page in it get the user's
   * token.
   */
  byApp: boolean
}

export interface SavedPage {
  address: string
  byApp?: boolean
  panes?: Record<string, SavedPage[]>
}

export interface OpenOptions {
  handed?: unknown
  byApp?: boolean
}

export interface StackHooks {
  /** Returns the address to open instead, or undefined to allow the page. */
  admit?: (page: PageDefinition, address: string) => string | undefined
  failed: (reason: 'unknown' | 'notLoaded', address: string) => void
  changed: () => void
}

let lastId = 0

/** One column of pages: the whole screen, or a pane of a split view. The pages below the top stay alive. */
export class PageStack {
  readonly pages = shallowReactive<Page[]>([])
  /** Tab pages that are in the background. */
  readonly parked = shallowReactive<Page[]>([])
  /** The page that contains this pane. */
  readonly host?: Page
  private loading = shallowRef<string>()

  constructor(
    private hooks: StackHooks,
    host?: Page,
  ) {
    this.host = host
  }

  /**
   * The address of a page that is still loading. Reactive, since scanned codes wait until the page is open or has
   * failed to load.
   */
  get opening() {
    return this.loading.value
  }
  private set opening(address) {
    this.loading.value = address
  }

  get top(): Page | undefined {
    return this.pages[this.pages.length - 1]
  }

  /** Creates the page, or reports why it can't. A page whose code is loaded opens without waiting. */
  private async make(address: string, options: OpenOptions = {}): Promise<Page | undefined> {
    // Pages are rendered in the order of their ids, so the id is taken before the code is loaded.
    const id = ++lastId
    const target = parseAddress(address)
    if (!findPage(target.route) && !(await registerOtherPages())) return void this.hooks.failed('notLoaded', address)
    const definition = findPage(target.route)
    if (!definition) return void this.hooks.failed('unknown', address)
    const instead = this.hooks.admit?.(definition, target.full)
    if (instead !== undefined) return instead ? this.make(instead, options) : undefined
    if (!definition.component) {
      try {
        await loadPage(definition)
      } catch (error) {
        console.error(error)
        return void this.hooks.failed('notLoaded', address)
      }
    }
    // Reactive, since a list highlights the bill that is open beside it, also when a new bill has just been given its id.
    const currentAddress = shallowRef(target.full)
    const page: Page = {
      id,
      get address() {
        return currentAddress.value
      },
      set address(next) {
        currentAddress.value = next
      },
      route: target.route,
      query: target.query,
      definition,
      stack: this,
      panes: shallowReactive(new Map()),
      leaveGuards: new Set(),
      holds: new Set(),
      handed: options.handed,
      byApp: !!options.byApp,
    }
    return markRaw(page)
  }

  /** Opens a page and places it with `place`. Tapping the same thing again while it loads does nothing. */
  private async enter(address: string, options: OpenOptions | undefined, place: (page: Page) => void) {
    if (this.opening === address) return false
    this.opening = address
    const page = await this.make(address, options)
    if (this.opening !== address) return false
    this.opening = undefined
    if (!page) return false
    place(page)
    this.hooks.changed()
    return true
  }

  /**
   * Opens a page above this one; a tab page replaces all pages, unless unsaved work keeps them open. Resolves to false
   * when it can't be opened, after the user has been informed.
   */
  async open(address: string, options?: OpenOptions) {
    const { route } = parseAddress(address)
    if (!findPage(route)) await registerOtherPages()
    if (!this.host && findPage(route)?.tab) return (await this.mayClear()) && this.switchTab(address)
    return this.enter(address, options, (page) => this.pages.push(page))
  }

  /** Replaces the top page. */
  redirect(address: string, options?: OpenOptions) {
    return this.enter(address, options, (page) => this.pages.splice(-1, 1, page))
  }

  /** Closes everything and starts again with this page. */
  relaunch(address: string, options?: OpenOptions) {
    return this.enter(address, options, (page) => {
      this.parked.splice(0)
      this.pages.splice(0, this.pages.length, page)
    })
  }

  /** Shows a tab page as it was left, and closes the pages above the tabs. */
  async switchTab(address: string) {
    const { route } = parseAddress(address)
    const current = this.pages[0]
    if (current?.route === route && this.pages.length === 1) return true
    const existingPage =
      this.parked.find((page) => page.route === route) ?? (current?.route === route ? current : undefined)
    const place = (page: Page) => {
      if (current && current !== page && current.definition.tab) this.parked.push(current)
      const index = this.parked.indexOf(page)
      if (index >= 0) this.parked.splice(index, 1)
      this.pages.splice(0, this.pages.length, page)
    }
    if (!existingPage) return this.enter(address, undefined, place)
    this.opening = undefined
    place(existingPage)
    this.hooks.changed()
    return true
  }

  /**
   * Closes the top pages after checking with each. Resolves to false when one stays open. Also cancels a page that is
   * still loading.
   */
  async back(delta = 1) {
    this.opening = undefined
    const lowest = this.host ? 0 : 1
    for (let left = Math.min(delta, this.pages.length - lowest); left > 0; left--) {
      const page = this.top!
      if (!(await mayLeave(page))) return false
      // The page may have been closed while its dialog was open.
      if (this.top !== page) return false
      this.pages.pop()
      this.hooks.changed()
    }
    return true
  }

  /** Checks with every page, from the top, whether it may be closed. */
  async mayClear() {
    for (const page of [...this.pages].reverse()) if (!(await mayLeave(page))) return false
    return true
  }

  /** Whether something on these pages isn't saved yet. */
  holdsUnsaved() {
    return this.pages.some(({ holds }) => [...holds].some((isHeld) => isHeld()))
  }

  /** Closes a page and those above it without asking, since their record no longer exists. */
  end(page: Page) {
    const at = this.pages.indexOf(page)
    if (at < (this.host ? 0 : 1)) return
    this.opening = undefined
    this.pages.splice(at)
    this.hooks.changed()
  }

  clear() {
    this.pages.splice(0)
    this.hooks.changed()
  }

  /** Changes the address of an open page, so that a reload finds it there. */
  rename(page: Page, address: string) {
    page.address = address
    this.hooks.changed()
  }

  pagesToSave(): SavedPage[] {
    return this.pages.map((page) => {
      // The pane that was opened last is saved last, so that "back" also closes it first after a reload.
      const panes = [...page.panes]
        .filter(([, pane]) => pane.top)
        .sort(([, one], [, other]) => one.top!.id - other.top!.id)
        .map(([name, pane]) => [name, pane.pagesToSave()] as const)
      return {
        address: page.address,
        ...(page.byApp && { byApp: true }),
        ...(panes.length && { panes: Object.fromEntries(panes) }),
      }
    })
  }

  /** Restores the saved pages, from bottom to top. */
  async restore(savedPages: SavedPage[]) {
    this.pages.splice(0, this.pages.length, ...(await this.rebuild(savedPages)))
    this.hooks.changed()
  }

  private async rebuild(savedPages: SavedPage[]) {
    const newPages = await Promise.all(savedPages.map(({ address, byApp }) => this.make(address, { byApp })))
    // Stops at the first page that can't be opened any more or was replaced, for example by the sign-in page.
    const end = newPages.findIndex((page, index) => page?.address !== savedPages[index].address)
    const restoredPages = (end < 0 ? newPages : newPages.slice(0, end || 1)).filter((page) => page !== undefined)
    for (const [index, page] of restoredPages.entries()) {
      // The window may have become too narrow for two panes.
      if (!device.isPad || page.address !== savedPages[index].address) continue
      for (const [name, pages] of Object.entries(savedPages[index].panes ?? {})) {
        const pane = new PageStack(this.hooks, page)
        pane.pages.push(...(await pane.rebuild(pages)))
        page.panes.set(name, pane)
      }
    }
    return restoredPages
  }
}

/** Asks the pages in its panes first, then the page itself. */
async function mayLeave(page: Page) {
  for (const pane of page.panes.values()) if (!(await pane.mayClear())) return false
  for (const mayGo of [...page.leaveGuards].reverse()) if (!(await mayGo())) return false
  return true
}
