import { computed, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { usePagedList } from '@/components'
import { useOpenTill, useTillTexts } from '@/pos/counter'
import { exchangeCoupon } from '@/pos/coupons'
import { cart, sale, saleTypes } from '@/pos/sale'
import { todayOnline } from '@/store'
import { loadFilters, type FilterTab } from './filters'
import { findListed, findSkus, type Narrowed } from './goodsQuery'

/** The shop's goods, with one filter and a search text. */
export function useGoodsBrowser(initialText: string, bySku: boolean) {
  const t = useTillTexts()
  const tabs = shallowRef<FilterTab[]>([])
  const tab = ref<FilterTab['value']>('category')
  const narrowed = shallowRef<Narrowed>({})
  const text = ref(initialText)
  /** When goods are exchanged for another size, only `sameProduct` is shown. */
  const sameProduct = computed(() =>
    sale.currentSalesType === saleTypes.newSize
      ? cart().findLast((line) => line.saleTypeID === saleTypes.newSize)?.productId
      : undefined,
  )

  const list = usePagedList({
    query: () =>
      sameProduct.value === undefined
        ? { narrowed: narrowed.value, text: text.value, coupon: exchangeCoupon()?.couponCode }
        : { narrowed: { productIds: [sameProduct.value] }, text: '' },
    fetch: ({ query, ...page }) => (bySku ? findSkus : findListed)(query.narrowed, query.text, page),
  })

  const shownTab = computed(() => tabs.value.find(({ value }) => value === tab.value))
  /** The filter was chosen for the last customer. It stays, since a clerk who sells drinks goes on with drinks. */
  let isOfLastCustomer = false
  /** The choice in this tab; undefined while another tab has the filter. */
  const filter = computed({
    get: () => {
      const filters = shownTab.value?.filters ?? []
      return (
        filters.find((one) => one.narrowed === narrowed.value) ??
        (Object.keys(narrowed.value).length ? undefined : filters[0])
      )
    },
    set: (chosen) => {
      text.value = ''
      isOfLastCustomer = false
      narrowed.value = chosen!.narrowed
    },
  })
  const chooseFirstFilter = () => void (narrowed.value = shownTab.value?.filters[0].narrowed ?? {})
  // A search keeps only a filter that was chosen for this customer, and can be seen.
  watch(text, (now) => now && (isOfLastCustomer || !filter.value) && chooseFirstFilter(), { flush: 'sync' })

  /** Packages and the menu are separate lists; the other tabs only show other filters. */
  const listOf = (value: FilterTab['value']) => (value === 'package' || value === 'menu' ? value : 'goods')
  function changeOptions(next: FilterTab['value']) {
    const isOther = listOf(next) !== listOf(tab.value)
    tab.value = next
    if (isOther) narrowed.value = shownTab.value!.filters[0].narrowed
  }

  async function load() {
    void list.refresh()
    try {
      if (tabs.value.length) return
      const filterTabs = await loadFilters(t)
      tabs.value = filterTabs.filter(({ value }) => !bySku || (value !== 'package' && value !== 'menu'))
      // A list of SKUs opens with the property by which the counter sorts its goods.
      if (bySku && filterTabs.some(({ value }) => value === 'property')) tab.value = 'property'
    } catch (error) {
      showError(error)
    }
  }
  useOpenTill(load)

  // The next customer looks for something else, and goods may have sold out. Each day has its own prices.
  watch([() => !cart().length, todayOnline], ([isNext]) => {
    if (!isNext) return
    text.value = ''
    // A menu has no choice that stands for all its goods.
    isOfLastCustomer = tab.value !== 'menu'
    if (!filter.value) chooseFirstFilter()
    void list.refresh()
  })
  return {
    t,
    tabs,
    tab,
    shownTab,
    filter,
    text,
    list,
    isNewSize: computed(() => sameProduct.value !== undefined),
    changeOptions,
    load,
  }
}
