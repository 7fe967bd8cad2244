import { ref, shallowRef } from 'vue'
import { call } from '@/api'
import { useBill } from '@/bills/bill'
import { useEntries, usePipeline } from '@/bills/goods'
import { useChoices } from '@/bills/header'
import { addUnsaved, type BillLine } from '@/bills/lines'
import type { ScanPageQuestion, AddGoodsQuestion } from '@/bills/questions'
import { CHECK_SD0086, useDeletion, useReview } from '@/bills/review'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { ouRequest } from '@/select'
import { useScope } from '@/store'
import { assumedCalls } from '../calls'
import type { GoodsRow } from '../goodsRow'
import { launchDay } from './launchDate'
import { isReplenishment, newLine, newProductKind, withQty, type NewProductLine } from './newProductOrder'
import { useWholePrices } from './useWholePrices'

/** An order of new goods: its header, the goods that it holds until it is saved, their launch dates and their prices. */
export function useNewProduct() {
  const page = usePage()
  const bill = useBill(newProductKind(useScope(), page.query.text('from')))
  const { t } = bill
  const prices = useWholePrices(bill)
  const linesLeft = () => bill.lines.filter((line) => line.rowStatus !== 'del')
  const isFixed = () => useScope().isStore || linesLeft().length > 0

  const choices = useChoices(bill, {
    OuId: {
      isLocked: isFixed,
      request: () => ouRequest('OuId'),
      take({ id, ouName }) {
        // Choosing the same organisation again keeps the shop.
        if (Number(id) === Number(bill.header.ouId)) return false
        Object.assign(bill.header, { ouId: id, ouName, ...ofShop({}) })
      },
    },
    ShopId: {
      isLocked: isFixed,
      request: () => ({
        key: 'ShopId',
        control: 'shop',
        titleLangKey: 'Shop',
        contactControl: true,
        params: {
          RouteName: 'newProductOrder',
          OuId: bill.header.ouId,
          Status: 1,
          OuIdList: [],
          containOoss: 1,
          SearchKey: '',
        },
      }),
      take: (shop) => void Object.assign(bill.header, ofShop(shop)),
    },
  })

  /** A store's user orders for that store. An order of another shop stays with that one. */
  function takeOwnShop() {
    const { shop } = useScope()
    if (!shop || (bill.header.shopId && bill.header.shopId !== shop.id && bill.id)) return
    Object.assign(bill.header, {
      inStockId: shop.stockId,
      inStockName: shop.stockName,
      shopId: shop.id,
      shopName: shop.name,
      shopCode: shop.code,
    })
  }

  async function open() {
    if (!(await (bill.id ? bill.loadData() : bill.getSystemParams()))) return
    takeOwnShop()
    void prices.haveCome()
  }
  void open()
  page.onShow(takeOwnShop)

  function take(rows: GoodsRow[]) {
    if (!rows.length) return
    const oldQtyByLine = new Map(linesLeft().map((line) => [line, Number(line.qty)]))
    addUnsaved(bill, rows.map(newLine))
    // The user may have meant "three more", and turned ten into three.
    const changedEntries = [...oldQtyByLine].filter(([line, qty]) => Number(line.qty) !== qty)
    if (changedEntries.length) {
      const [[{ productName, specValueName, qty }, oldQty]] = changedEntries
      const firstChange = `${[productName, specValueName].filter(Boolean).join(' ')} ${oldQty} → ${qty}`
      toast(t('newQtyHolds', '已有的 {0} 种改为这次的数量：{1}', changedEntries.length, firstChange))
    }
    prices.handleGetWholePrice()
  }
  const entries = useEntries(bill, {
    // Only scanned goods take the organisation's own launch day.
    specConfirm:
      ({ add }) =>
      () =>
        take(add.map((row) => ({ ...row, ouSaleDate: undefined }))),
    fastConfirm: (rows) => () => take(rows),
  })

  async function mayEnter() {
    const { ouId, shopId } = bill.header
    if (!bill.isModifiable || !(await CHECK_SD0086(ouId))) return false
    const fault =
      (bill.isDtlModify && t('saveChanges', '请先保存修改的明细数据！')) ||
      (!ouId && t('PleaseBusinessOu', '业务组织不能为空')) ||
      (!shopId && t('shopCannotBeEmpty', '店铺不能为空'))
    if (fault) toast(fault)
    return !fault
  }

  const { handleSave: save } = usePipeline(bill, [], {
    async gate() {
      const question = {
        content: t('saveWithoutPrices', '价格没有取到，仍要保存？'),
        confirmText: t('saveAnyway', '仍要保存'),
      }
      if (!(await withLoading(t('loading', '加载中'), prices.haveCome)) && !(await dialogs.confirm(question)))
        return false
      return CHECK_SD0086(bill.header.ouId)
    },
  })
  async function handleSave() {
    const isThere = !!bill.id
    if ((await save()) && isThere) toast(t('SaveSuccess', '保存成功'))
  }

  const path = (method: string) => `NewProductOrder/${method}`
  const review = useReview(bill, {
    urls: {
      send: path('Send'),
      antiSend: path('AntiSend'),
      audit: path('Audit'),
      retrieval: assumedCalls.newProductRetrieval,
    },
    hasAuditDialog: false,
    async before() {
      if (!linesLeft().length) toast(t('PleaseAddDetails', '请添加明细!'))
      return linesLeft().length > 0
    },
    body(event, { moduleUrl, checkNote, checkResult, checkTime }) {
      const order = { id: bill.id, ouId: bill.header.ouId, moduleUrl }
      return event === 'send' ? order : { ...order, checkNote, checkResult, checkTime }
    },
  })

  /** The lines whose launch date is asked for. */
  const linesToDate = shallowRef<BillLine[]>([])
  const isAskingDate = ref(false)

  return {
    bill,
    choices,
    review,
    open,
    handleSave,
    withQty,
    linesToDate,
    isAskingDate,
    deletion: useDeletion(bill, () =>
      call.post('mPlan', path('BatchDelete'), [{ id: bill.id, ouId: bill.header.ouId }]),
    ),

    async handleAddDetail() {
      const { ouId } = bill.header
      const specConfig: AddGoodsQuestion = {
        productId: '',
        totalQty: bill.totalQty,
        isPassBatchAndUniqueVerify: true,
        httpParams: {
          id: 0,
          outOuId: ouId,
          outStockId: '',
          inOuId: ouId,
          inStockId: '',
          productCode: '',
          billType: 0,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
        },
      }
      if (await mayEnter()) await entries.openAddDetail(specConfig)
    },
    async handleFastScan() {
      const { ouId } = bill.header
      const fastConfig: ScanPageQuestion = { outOuId: ouId, inOuId: ouId, inventoryStatus: [1, 2, 3, 4] }
      if (await mayEnter()) await entries.openScanPage(fastConfig)
    },

    hasDates: () => !isReplenishment(bill.header),
    /** Without a line, asks for all lines that have no day yet; if there are none, for all lines. */
    askDate(line?: BillLine) {
      const undatedLines = linesLeft().filter(({ launchDate }: NewProductLine) => !launchDay(launchDate))
      linesToDate.value = line ? [line] : undatedLines.length ? undatedLines : linesLeft()
      isAskingDate.value = true
    },
    setDate(launchDate: string) {
      for (const line of linesToDate.value)
        Object.assign(line, { launchDate, isChange: true, rowStatus: line.rowStatus ?? 'upd' })
      bill.isDtlModify = true
    },
  }
}

/** The fields that an order takes over from its shop. */
const ofShop = ({ id = '', shopName = '', shopCode = '', stockId, stockName, opAreaId }: Record<string, unknown>) => ({
  shopId: id,
  shopName,
  shopCode,
  inStockId: stockId,
  inStockName: stockName,
  opareaId: opAreaId,
})
