import { computed, shallowReactive } from 'vue'
import { pages } from './pages'
import { tabPages } from './registry'

interface TabItem {
  text?: string
  visible?: boolean
}

const items = shallowReactive<Record<number, TabItem>>({})

/** The tab bar's seven places. A place without a page is not shown. */
export const tabBar = {
  setItem(index: number, change: TabItem) {
    items[index] = { ...items[index], ...change }
  },
  shown: computed(() => pages.root.pages.length === 1 && !!pages.root.top?.definition.tab && !pages.root.top.definition.tab.ownBar),
  items: computed(() =>
    tabPages()
      .filter((page) => items[page.tab!.index]?.visible !== false)
      .map((page) => ({ route: page.route, ...page.tab!, text: items[page.tab!.index]?.text ?? page.tab!.text })),
  ),
}
