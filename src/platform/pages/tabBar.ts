import { computed, shallowReactive } from 'vue'
import { pages } from './pages'
import { tabPages } from './registry'

interface TabItem {
  text?: string
  languageKey?: string
  visible?: boolean
  /** The page for this position, where several pages are defined for it. */
  route?: string
}

const items = shallowReactive<Record<number, TabItem>>({})

/** The tab bar's seven positions. A position without a page isn't shown. */
export const tabBar = {
  setItem(index: number, change: TabItem) {
    items[index] = { ...items[index], ...change }
  },
  shown: computed(
    () => pages.root.pages.length === 1 && !!pages.root.top?.definition.tab && !pages.root.top.definition.tab.ownBar,
  ),
  items: computed(() =>
    tabPages()
      .map((page) => ({ ...page.tab!, visible: true, ...items[page.tab!.index], own: page.route }))
      .filter(({ visible, route = '', own }) => visible && (!route || route === own))
      .map(({ index, text, languageKey, icon, own }) => ({ index, text, languageKey, icon, route: own })),
  ),
}
