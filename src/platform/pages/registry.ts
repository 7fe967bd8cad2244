import { h, markRaw, type Component, type FunctionalComponent } from 'vue'

export interface WindowStyle {
  /** The page's title, with its text key where it has one; the page can set another title itself. */
  navigationBarTitleText?: string | readonly [key: string, text: string]
  /** With "none" the system's back gesture does nothing, and the user leaves the page by its own buttons. */
  popGesture?: 'none'
}

/** A kind of bill, described by the page that lists it. Menus, messages and tables take its name from here. */
export interface PageBill {
  /** The bill's name as a text. Messages are matched to a kind of bill by the Chinese name. */
  name: [key: string, text: string]
  /** Further names for the bill in messages. */
  aliases?: string[]
  /** The page that messages open for one bill; without it they open the list. */
  detail?: string
  /** Passes the organisation (`ouId`) to that page, too. */
  detailTakesOu?: boolean
  /** Lists the bills among the to-dos: in this section, at this position. */
  toDo?: { part: string; place: number }
}

export interface PageOptions {
  load: () => Promise<{ default: Component }>
  /** A component around the page, which renders its slot once the page can work: after a sign-in of the sub-app's own, for example. */
  guard?: () => Promise<{ default: Component }>
  /** Props of the component, since several routes may share one. */
  props?: Record<string, unknown>
  /** Props that are more than a few words, as a module that is loaded with the component. */
  loadProps?: () => Promise<object>
  style?: WindowStyle
  /** The menu modules that open this page. In a record, each module has its own query. */
  moduleCode?: string | string[] | Record<string, string>
  /** The kind of bill that the page lists. */
  bill?: PageBill
  /** Opens without a sign-in. */
  public?: boolean
  /** Shows the page in the tab bar, at this position of seven. A page with a bottom bar of its own hides the tab bar. */
  tab?: { index: number; text: string; languageKey?: string; icon: string; ownBar?: boolean }
}

export interface PageDefinition extends PageOptions {
  route: string
  style: WindowStyle
  /** Set once loaded; the page then opens without waiting. */
  component?: Component
}

const pages = new Map<string, PageDefinition>()
const moduleRoutes = new Map<string, string>()

/**
 * Defines a feature's pages. The folder and each key make up the route, and `common` holds the options that all pages
 * share.
 */
export function definePages(
  folder: string,
  options: Record<string, PageOptions>,
  common: Partial<PageOptions> = {},
): PageDefinition[] {
  return Object.entries(options).map(([name, page]) => ({ style: {}, ...common, ...page, route: `${folder}/${name}` }))
}

function codesOf({ moduleCode = [] }: PageDefinition): [code: string, query: string][] {
  if (typeof moduleCode === 'object' && !Array.isArray(moduleCode)) return Object.entries(moduleCode)
  return [moduleCode].flat().map((code) => [code, ''])
}

export function registerPages(definitions: PageDefinition[]) {
  for (const page of definitions) {
    const known = pages.get(page.route)
    if (known && known !== page) throw new Error(`Two pages have the route ${page.route}`)
    pages.set(page.route, page)
    for (const [code, query] of codesOf(page)) moduleRoutes.set(code, `/${page.route}${query && `?${query}`}`)
  }
}

let bringOthers: (() => Promise<void>) | undefined
let registration: Promise<boolean> | undefined

/** Only the first page is registered at the start, the others when one of them is needed. */
export function registerLater(bring: () => Promise<void>) {
  bringOthers = bring
  registration = undefined
}

/** Waits until every page is registered. Resolves to false when they can't be loaded; the next call tries again. */
export const registerOtherPages = () =>
  (registration ??= (bringOthers?.() ?? Promise.resolve()).then(
    () => true,
    (error) => {
      console.error(error)
      registration = undefined
      return false
    },
  ))

export const findPage = (route: string) => pages.get(route)
const pageAt = (address: string) => pages.get(address.replace(/^\//, '').split('?')[0])
export const hasPage = (address: string) => !!pageAt(address)
export const tabPages = () => [...pages.values()].filter((page) => page.tab).sort((a, b) => a.tab!.index - b.tab!.index)

/** The page that a menu module opens, or undefined while there is none. */
export const routeOfModule = (moduleCode: string) => moduleRoutes.get(moduleCode)

/** Every kind of bill that has a list page, with the menu module of that page. */
export const listedBillKinds = () =>
  [...pages.values()].flatMap((page) =>
    page.bill ? [{ ...page.bill, route: page.route, moduleCode: codesOf(page)[0]?.[0] }] : [],
  )

/** The name of the bills that are listed at this address. */
export function billName(address = '') {
  const bill = pageAt(address)?.bill
  if (!bill) throw new Error(`No kind of bill is listed at "${address}"`)
  return bill.name
}

const withGuard =
  (guard: Component, page: Component): FunctionalComponent =>
  (_props, { attrs }) =>
    h(guard, null, { default: () => h(page, attrs) })
const withProps =
  (given: object, page: Component): FunctionalComponent =>
  (_props, { attrs }) =>
    h(page, { ...attrs, ...given })

export async function loadPage(page: PageDefinition) {
  if (!page.component) {
    const [{ default: pageComponent }, guard, given] = await Promise.all([
      page.load(),
      page.guard?.(),
      page.loadProps?.(),
    ])
    const whole = given ? withProps(given, pageComponent) : pageComponent
    page.component = guard || given ? markRaw(guard ? withGuard(guard.default, whole) : whole) : pageComponent
  }
  return page.component
}
