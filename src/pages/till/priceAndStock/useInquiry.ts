import { reactive, ref, shallowRef } from 'vue'
import { call, GET_SYSTEM_PARAM, showError, withLists } from '@/api'
import { getUTCStart, patch } from '@/common'
import { usePagedList, type PageOfRows } from '@/components'
import { toast, usePage } from '@/platform'
import { ofCustomer, useTillTexts } from '@/pos/counter'
import { till } from '@/pos/sale'
import { answerFound, answerScan, useScanner } from '@/scan'
import { usePicks } from '@/select'
import { useScope } from '@/store'
import { isSame, pricesOf, shownRow, type PriceRow, type ShownRow, type StockLine } from './rows'

interface Grade {
  gradeCode: string
  gradeName: string
}

/** The shop whose prices are asked for: the till's, the user's own, or one that the office picks. */
function usualShop(isPos: boolean) {
  const { ouId, shop } = useScope()
  const { shopId, shopName, opAreaId, stockId, ouId: tillOu } = till()
  if (isPos && shopId) return { ouId: tillOu, shopId, shopName, opAreaId, stockID: stockId }
  return { ouId, shopId: shop?.id ?? 0, shopName: shop?.name ?? '', opAreaId: 0, stockID: shop?.stockId ?? 0 }
}

/** The prices and the stock of goods in a shop. */
export function useInquiry() {
  const { query, onShow } = usePage()
  const t = useTillTexts()
  const isPos = query.text('isPos') === '1'
  const isFixed = !!usualShop(isPos).shopId
  const state = reactive({
    ...usualShop(isPos),
    /** 1 looks for barcodes, 2 for an item number. */
    changeType: 1,
    /** 1 has a row for each colour and size, 0 for each colour. */
    timeIndex: 0,
    memberGradeCode: '',
    text: '',
  })
  const memberLevel = shallowRef<Grade[]>([])
  const hasSizes = ref(false)
  /** Whether "全选" was last ticked. Rows that are loaded later follow it. */
  const takesAll = ref(true)
  const currentSearch = shallowRef({ productCode: '', barcodes: [] as string[] })

  const question = () => {
    const { ouId, opAreaId, shopId, shopName, memberGradeCode, timeIndex } = state
    return { ouId, opAreaId, shopId, shopName, ...currentSearch.value, memberGradeCode, timeIndex }
  }
  async function askPrices(
    priceQuery: ReturnType<typeof question>,
    skipCount: number,
    maxResultCount: number,
    signal?: AbortSignal,
  ) {
    const { timeIndex, ...fields } = priceQuery
    const path = timeIndex === 1 ? 'Price/GetPosInvSalePriceList' : 'Price/GetSkcPosInvSalePriceList'
    const formSearchData = { sorting: '', ...fields, saleDate: getUTCStart(0), maxResultCount, skipCount }
    const page = await call.post<PageOfRows<PriceRow>>('mcOuPrice', path, formSearchData, { signal })
    return withLists(page, 'items')
  }

  const list = usePagedList<ShownRow, ReturnType<typeof question>>({
    pageSize: 10,
    query: question,
    async fetch({ skip, take, signal, query: priceQuery }) {
      const { items, totalCount } = await askPrices(priceQuery, skip, take, signal)
      if (!skip) takesAll.value = true
      const rows = items.map((row) => shownRow(row, hasSizes, takesAll.value))
      if (!skip && rows.length) void toggleStock(rows[0])
      return { items: rows, totalCount }
    },
  })

  /** Loads the current prices: otherwise a label with an old one would hang in the shop. */
  async function renewPrices() {
    const rows = list.items.value
    const { items } = await askPrices(question(), 0, rows.length)
    for (const row of rows) {
      const now = items.find((other) => isSame(other, row))
      if (now) patch(row, pricesOf(now))
    }
  }

  async function toggleStock(row: ShownRow) {
    row.onlyShowHide = !row.onlyShowHide
    if (!row.onlyShowHide || row.Dtls) return
    try {
      const { ouId, stockID: stockId } = state
      const reply = await call.post<{ dtl?: StockLine[] } | null>(
        'inventoryPort',
        'InvMoveInoutManagement/QuerySkuByProductCodeForRetail',
        { ouId, stockId, productCode: row.productCode },
      )
      row.Dtls = (reply?.dtl ?? []).map((line) => ({
        ...line,
        locationNameData: line.locationName ? line.locationName.split(',') : [],
      }))
    } catch (error) {
      row.onlyShowHide = false
      showError(error)
    }
  }

  /** Starts a new search and ignores any answer still on its way: its prices would be those of other goods. */
  async function search(codes: string[]) {
    if (!codes.length) return toast(t('PleaseProductCodeOrBarcode', '请输入商品编码或商品条码'))
    const thisSearch = (currentSearch.value =
      state.changeType === 1 ? { productCode: '', barcodes: codes } : { productCode: codes[0], barcodes: [] })
    if (!state.shopId) {
      answerScan('error')
      return toast(t('Please_select_shop', '请选择店铺'))
    }
    await list.refresh()
    if (thisSearch === currentSearch.value) answerFound(list)
  }

  const scanner = useScanner(
    ({ code }) => {
      patch(state, { changeType: 1, text: code })
      void search([code])
    },
    { enableFeedback: false, antiRepeatWindow: 300 },
  )

  async function handleGetGradeList() {
    const { ouId } = state
    try {
      const memberCenterId = await call.get<number>('crmPort', 'MemberInfoManagement/GetMemberCenterIdByOuIdAsync', {
        OuId: ouId,
      })
      const grades = await call.get<Grade[] | null>('crmPort', 'MemberGradeManagement/GetMemberGradeList', {
        memberCenterId,
      })
      if (ouId === state.ouId) memberLevel.value = grades ?? []
    } catch (error) {
      showError(error)
    }
  }
  onShow(handleGetGradeList)
  GET_SYSTEM_PARAM({ ouId: state.ouId }).then(({ SYS095 }) => (hasSizes.value = SYS095 === '1'), showError)

  const { pick } = usePicks({
    shopId([{ id, shopName, stockId, opAreaId, ouId }]) {
      // Loading the rows again would tick all of them, also those whose labels are printed.
      if (id === state.shopId) return
      Object.assign(state, { shopId: id, shopName, stockID: stockId, opAreaId: opAreaId ?? 0 })
      // Prices and members' grades are those of the company to which the shop belongs.
      if (ouId && Number(ouId) !== state.ouId) {
        patch(state, { ouId: Number(ouId), memberGradeCode: '' })
        void handleGetGradeList()
      }
      const { productCode, barcodes } = currentSearch.value
      if (productCode || barcodes.length) void list.refresh()
    },
  })

  return {
    t,
    state,
    isFixed,
    memberLevel,
    asked: currentSearch,
    list,
    takesAll,
    toggleStock,
    renewPrices,
    search,
    openScan: scanner.initNativeScan,
    handleQuery: (text: string) => search(text ? [text] : []),
    chooseShop: () =>
      pick({ key: 'shopId', control: 'shop', title: t('REPORT002', '选店铺'), params: { ...ofCustomer() } }),
  }
}
export type Inquiry = ReturnType<typeof useInquiry>
