import { computed, reactive, watch } from 'vue'
import { showError, useTexts } from '@/api'
import { dateText, patch, serverTime } from '@/common'
import { usePagedList } from '@/components'
import { toast, usePage } from '@/platform'
import { useAnswer, type FoundGoods } from '@/reports/question'
import { useOrganisation } from '@/reports/whose'
import { answerFound, answerScan, useScanner } from '@/scan'
import { usePicks, type SelectRow } from '@/select'
import { useScope } from '@/store'
import { commissionsOf, findGoods, promotionsOf, shopsOf, stockOf, warehousesOf, type Place } from './ask'

/** Finds goods by a word or a code, and loads details of the chosen ones. */
export function useGoodsQuery() {
  const t = useTexts('ReportQuery')
  const isSalesman = usePage().query.text('type') === 'salesMan'
  const organisation = useOrganisation(t, ([{ id, ouName }]) => changeOrganisation(id, ouName), {
    chosenIds: () => [state.ouId],
    ouType: 0,
  })
  const state = reactive({
    ouId: organisation.ownOu.id,
    ouName: organisation.ownOu.ouName,
    stocks: [] as Place[],
    stockIds: [] as number[],
    shops: [] as Place[],
    shopIds: [] as number[],
    text: '',
    asked: '',
    resultsOpen: false,
    goods: undefined as FoundGoods | undefined,
    tab: 0,
    askedAt: '',
  })

  const { shop } = useScope()
  const ownShopId = shop?.type ? undefined : shop?.id
  /** The stock begins with all warehouses of the organisation, the promotions with the user's own shop, or else the first one. */
  const placesOf = {
    async stocks(ouId: number) {
      const stocks = await warehousesOf(ouId)
      if (ouId === state.ouId) patch(state, { stocks, stockIds: stocks.map(({ id }) => id) })
    },
    async shops(ouId: number) {
      const shops = await shopsOf(ouId)
      const initialShop = shops.find(({ id }) => id === ownShopId) ?? shops[0]
      if (ouId === state.ouId) patch(state, { shops, shopIds: initialShop ? [initialShop.id] : [] })
    },
  }
  let loading: Partial<Record<keyof typeof placesOf, Promise<void>>> = {}
  /** Loads a list once. After a failure, the next caller loads it again. */
  function load(list: keyof typeof placesOf) {
    const loads = loading
    return (loads[list] ??= placesOf[list](state.ouId).catch((error) => {
      delete loads[list]
      throw error
    }))
  }
  const loadBoth = () => Promise.allSettled([load('stocks'), load('shops')])
  function changeOrganisation(ouId: number, ouName: string) {
    patch(state, { ouId, ouName, goods: undefined, stocks: [], stockIds: [], shops: [], shopIds: [] })
    loading = {}
    void loadBoth()
  }
  void loadBoth()

  const foundGoods = usePagedList<FoundGoods, object>({
    pageSize: 20,
    query: () => ({ ouId: state.ouId, asked: state.asked }),
    fetch: async ({ skip, signal }) =>
      state.asked ? findGoods(state.ouId, state.asked, { skip, take: 20, signal }) : { items: [], totalCount: 0 },
  })
  async function search(text: string) {
    void loadBoth()
    try {
      // The list of shops may take long to load.
      await load('stocks')
    } catch (error) {
      return showError(error)
    }
    if (!state.stockIds.length) return toast(t('chooseWarehouses', '请选择至少一个仓库'), { duration: 2000 })
    if (!text) return toast(t('typeWhatToFind', '请输入搜索内容'), { duration: 2000 })
    patch(state, { asked: text, resultsOpen: true })
    await foundGoods.refresh()
  }
  function choose(goods: FoundGoods) {
    patch(state, { goods, resultsOpen: false, askedAt: dateText(serverTime(), 'Y-m-d H:i:s') })
  }
  async function find(code: string) {
    state.text = code
    await search(code)
    // Another code has come meanwhile.
    if (state.text !== code || foundGoods.loading.value) return
    if (state.asked !== code) return answerScan('error')
    answerFound(foundGoods)
    const [goods, other] = foundGoods.items.value
    // Only one kind of goods matches, so no choice is needed.
    if (goods && !other && !foundGoods.failed.value) choose(goods)
  }
  // The next code can be scanned before the answer for the last one has arrived.
  const scanner = useScanner(({ code }) => void find(code), { enableFeedback: false, countsUnderSheets: true })

  /** Each tab loads when it is first shown, and again for other goods or places. */
  const ofTab = <Answer>(
    tab: number,
    places: () => number[],
    ask: (goods: FoundGoods, places: number[], signal: AbortSignal) => Promise<Answer>,
  ) => {
    const question = computed(() =>
      state.tab === tab && state.goods && places().length
        ? { ouId: state.ouId, goods: state.goods, places: places() }
        : undefined,
    )
    return useAnswer<{ ouId?: number; goods?: FoundGoods; places?: number[] }, Answer | undefined>(
      { now: computed(() => question.value ?? {}) as never },
      async ({ goods, places: ids }, signal) => (goods && ids ? ask(goods, ids, signal) : undefined),
    )
  }
  const stock = ofTab(
    0,
    () => state.stockIds,
    async ({ skuId }, ids, signal) => (await stockOf(state.ouId, ids, skuId, isSalesman, signal)) ?? {},
  )
  const promotions = ofTab(
    1,
    () => state.shopIds,
    ({ skuId }, ids, signal) => promotionsOf(state.ouId, ids, skuId, signal),
  )
  const commissions = ofTab(
    2,
    () => state.shopIds,
    ({ productCode }, ids, signal) => commissionsOf(state.ouId, ids, productCode, signal),
  )
  watch(
    () => stock.answer.value,
    () => (state.askedAt = dateText(serverTime(), 'Y-m-d H:i:s')),
  )

  const { pick } = usePicks({
    checkStocks: (rows) => (state.stockIds = rows.map(({ id }) => Number(id))),
    checkShops: (rows) => (state.shopIds = rows.map(({ id }) => Number(id))),
  })
  async function choosePlaces(list: keyof typeof placesOf, key: string, title: string) {
    try {
      await load(list)
      const rows = state[list] as object[] as SelectRow[]
      const ids = list === 'stocks' ? state.stockIds : state.shopIds
      await pick({
        key,
        title,
        multiple: true,
        rightProp: 'name',
        leftProp: 'id',
        queryKey: 'name',
        options: rows,
        ticked: rows.filter(({ id }) => ids.includes(Number(id))),
      })
    } catch (error) {
      showError(error)
    }
  }
  return {
    t,
    isSalesman,
    state,
    foundGoods,
    stock,
    promotions,
    commissions,
    choose,
    openOrganisations: organisation.open,
    chooseStocks: () => choosePlaces('stocks', 'checkStocks', t('chooseWarehouse', '选择仓库')),
    chooseShops: () => choosePlaces('shops', 'checkShops', t('chooseStore', '选店铺')),
    changeTab: (tab: number) => void (state.tab = tab),
    openScan: scanner.initNativeScan,
    search,
  }
}
