import { h, markRaw, type Component, type FunctionalComponent } from 'vue'

export interface WindowStyle {
  /** Names the page, with the text's key where it has one; its bar shows it unless the page sets a title of its own. */
  navigationBarTitleText?: string | readonly [key: string, text: string]
  /** "none": the system's back gesture does nothing; leaving takes the page's own controls. */
  popGesture?: 'none'
}

/** A kind of bill, as the page that lists it says it. Menus, messages and tables of several kinds take it from there. */
export interface PageBill {
  /** Its text. The Chinese is its name in messages, too. */
  name: [key: string, text: string]
  /** What messages call it besides. */
  aliases?: string[]
  /** The page of one bill, where messages open it. Without it they open the list. */
  detail?: string
  /** That page is also given the organisation (`ouId`). */
  detailTakesOu?: boolean
  /** Makes it a to-do: in this part of their list, at this place. */
  toDo?: { part: string; place: number }
}

export interface PageOptions {
  load: () => Promise<{ default: Component }>
  /** A component that shows the page, its slot, once what it needs is there: the pages of a sub-app with a sign-in of its own. */
  door?: () => Promise<{ default: Component }>
  /** Handed to the component: several routes may share one. */
  props?: Record<string, unknown>
  /** The same from a module of its own, which comes with the component: where they are more than a few words. */
  given?: () => Promise<object>
  style?: WindowStyle
  /** The menu modules that open this page; a record adds the query with which each does. */
  moduleCode?: string | string[] | Record<string, string>
  /** The kind of bill that the page lists. */
  bill?: PageBill
  /** Opens without a sign-in. */
  public?: boolean
  /** Makes the page an item of the tab bar, at this place of seven. One with a bar of its own hides it. */
  tab?: { index: number; text: string; languageKey?: string; icon: string; ownBar?: boolean }
}

export interface PageDefinition extends PageOptions {
  route: string
  style: WindowStyle
  /** Set once loaded; such a page opens at once. */
  component?: Component
}

const pages = new Map<string, PageDefinition>()
const moduleRoutes = new Map<string, string>()

/** Names a feature's pages: the folder and each key make the route. What all have in common comes last. */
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
let others: Promise<boolean> | undefined

/** The first page of all is registered at once, the others when one of them is asked for. */
export function registerLater(bring: () => Promise<void>) {
  bringOthers = bring
  others = undefined
}

/** Waits until every page is registered. Answers false when they don't come; the next question asks for them again. */
export const allPages = () =>
  (others ??= (bringOthers?.() ?? Promise.resolve()).then(
    () => true,
    (error) => {
      console.error(error)
      others = undefined
      return false
    },
  ))

export const findPage = (route: string) => pages.get(route)
const pageAt = (address: string) => pages.get(address.replace(/^\//, '').split('?')[0])
export const hasPage = (address: string) => !!pageAt(address)
export const tabPages = () => [...pages.values()].filter((page) => page.tab).sort((a, b) => a.tab!.index - b.tab!.index)

/** The page behind a menu module, or nothing while no page has been built for it. */
export const routeOfModule = (moduleCode: string) => moduleRoutes.get(moduleCode)

/** Every kind of bill that has a page with its list, and the menu module of that. */
export const listedBills = () =>
  [...pages.values()].flatMap((page) =>
    page.bill ? [{ ...page.bill, route: page.route, moduleCode: codesOf(page)[0]?.[0] }] : [],
  )

/** What the bills are called that are listed at this address. */
export function billName(address = '') {
  const bill = pageAt(address)?.bill
  if (!bill) throw new Error(`No kind of bill is listed at "${address}"`)
  return bill.name
}

const behind =
  (door: Component, page: Component): FunctionalComponent =>
  (_props, { attrs }) =>
    h(door, null, { default: () => h(page, attrs) })
const having =
  (given: object, page: Component): FunctionalComponent =>
  (_props, { attrs }) =>
    h(page, { ...attrs, ...given })

export async function loadPage(page: PageDefinition) {
  if (!page.component) {
    const [{ default: own }, door, given] = await Promise.all([page.load(), page.door?.(), page.given?.()])
    const whole = given ? having(given, own) : own
    page.component = door || given ? markRaw(door ? behind(door.default, whole) : whole) : own
  }
  return page.component
}
