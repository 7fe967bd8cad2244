import { call, ReportedError, ServerError, showError } from '@/api'
import { useBill } from '@/bills/bill'
import { usePipeline } from '@/bills/goods'
import { addUnsaved, type BillLine } from '@/bills/lines'
import { useReview } from '@/bills/review'
import { patch } from '@/common'
import { dialogs, pageAddress, toast, usePage, withLoading } from '@/platform'
import { useScanner } from '@/scan'
import { useScope } from '@/store'
import { applicationKind, namesGoods, ownTerms, restrictTypes, type Application } from './application'
import { groupPurchaseChosen, groupPurchaseCollectionData, groupPurchaseOuData, groupsdGrouponReqBrand } from './kept'
import { newLine, withQty, type GoodsRow } from './terms'

const folder = '/pages/mobilePOS/POSCashier/groupPurchase'

/** A group's application: the composables that every bill uses, and what only an application needs. */
export function useApplication(isAtTill: boolean) {
  const page = usePage()
  const bill = useBill(applicationKind(useScope(), isAtTill ? 'till' : 'office'))
  const { t } = bill
  const { handleSave } = usePipeline(bill)
  const places = () => bill.parameters.values

  const open = () => (bill.id ? bill.loadData() : bill.getSystemParams())
  void open()

  const path = (method: string) => `SdGrouponReq/${method}`
  const review = useReview(bill, {
    urls: { send: path('Send'), antiSend: path('AntiSend'), audit: path('Audit'), retrieval: path('AntiAudit') },
    hasAuditDialog: false,
    async before(event) {
      const isEmpty = event === 'send' && namesGoods(bill.header) && !bill.lines.length
      if (isEmpty) toast(t('PleaseAddDetails', '请添加明细!'))
      return !isEmpty
    },
    body: (_event, { moduleUrl, checkResult, checkNote, checkTime }) => [
      { id: String(bill.id), moduleUrl, checkResult, checkNote, checkTime, ouId: bill.header.ouId },
    ],
    after(_event, reply) {
      const { succeeded, message } = reply as unknown as { succeeded: boolean; message?: string }
      if (!succeeded) throw new ServerError(message || t('operationFailed', '操作失败'))
    },
  })

  function change(fields: Partial<Application>) {
    patch(bill.header, fields)
    bill.isModify = true
  }

  const openLines = () => bill.lines.filter(({ rowStatus }) => rowStatus !== 'del')

  /**
   * On a new application, goods wait until it is saved. On a saved one they are saved at once, after all other changes.
   * Returns whether they were added.
   */
  async function add(lines: BillLine[]) {
    if (!lines.length || !(await bill.isReady()) || !bill.isModifiable) return false
    if (bill.id) return (!bill.isModified || (await handleSave())) && bill.saveData({ add: lines, way: 'grid' })
    addUnsaved(bill, lines)
    return true
  }
  page.onShow(() => groupPurchaseChosen.take(add))

  /** Goods belong to the brands that were agreed on. */
  function mayAdd() {
    if (!bill.isModifiable) return false
    if (!bill.header.sdGrouponReqBrand.length) toast(t('PleaseBrand', '请填写品牌信息！'))
    return bill.header.sdGrouponReqBrand.length > 0
  }
  /** Goods that are listed already. The same drink can be had hot and iced, so those with options may come again. */
  const listed = () => openLines().filter(({ productProperty }) => !productProperty)
  const skuIds = () => listed().map(({ skuId }) => skuId)

  /** Returns whether the goods were added; if not, the user has been told why. */
  async function searchBarcode(barCode: string) {
    if (!barCode || !mayAdd()) return
    if (listed().some((line) => line.barcode === barCode)) return toast(t('ProductSelected', '商品已选择'))
    try {
      const { items } = await withLoading(t('LoadingText', '加载中'), () =>
        call.post<{ items: GoodsRow[] | null }>('basicPort', 'SkuManagement/GetProductDetail', {
          MaxResultCount: 999_999,
          SkipCount: 0,
          barCode,
          brandId: bill.header.sdGrouponReqBrand.map(({ brandId }) => Number(brandId)),
          excludeSkuIds: skuIds(),
          productId: 0,
          status: 1,
          queryCount: false,
          categoryId: [],
          commodityTagIds: [],
          propertyCodes: [],
          propertyId: [],
          ouId: '',
          productCode: '',
          productName: '',
          sorting: '',
          SearchKey: '',
        }),
      )
      const found = items?.find(({ barcode }) => barcode === barCode)
      if (!found) return toast(t('productNotExist', '当前商品不存在'))
      return await add([newLine(found, 1, places())])
    } catch (error) {
      showError(error)
    }
  }
  useScanner(async ({ code }) => {
    if (!bill.isModifiable || !namesGoods(bill.header)) throw new ServerError(t('noScanHere', '这里不能扫码'))
    // The user has seen the reason.
    if (!(await searchBarcode(code))) throw new ReportedError('', 'refused', 0)
  })

  return {
    bill,
    review,
    open,
    change,
    handleSave,
    openLines,
    places,

    async chooseKind(restrictTypeId: number) {
      if (restrictTypeId === bill.header.restrictTypeId) return
      const { length } = openLines()
      if (
        length &&
        !(await dialogs.destroy(
          t('kindClearsGoods', '改为金额约束将清空 {0} 行商品？', length),
          t('clearCart', '清空商品'),
        ))
      )
        return
      patch(bill, { lines: [], totalCount: 0, totalQty: 0 })
      change(ownTerms(restrictTypeId))
    },
    /** Saved goods have to be removed one by one first. */
    isKindLocked: () =>
      !bill.isModifiable || (!!bill.id && bill.header.restrictTypeId === restrictTypes.goods && openLines().length > 0),

    switchGoods() {
      if (!mayAdd()) return
      const { ouId, ouName, shopId, shopName, sdGrouponReqBrand } = bill.header
      groupsdGrouponReqBrand.set(sdGrouponReqBrand)
      return page.openWith(
        groupPurchaseOuData,
        { ouId, ouName, shopId, shopName },
        pageAddress(`${folder}/chooseGoods`, { id: bill.id || -1, goodIDs: skuIds() }),
      )
    },

    searchBarcode,

    /** New terms for all pieces of a SKU: each line costs its own quantity at the new price. */
    agree({ skuId, discount, payPrice }: BillLine) {
      for (const line of bill.lines) {
        if (line.skuId !== skuId) continue
        patch(line, withQty({ ...line, discount, payPrice }, Number(line.qty), places()))
        line.rowStatus ??= 'upd'
      }
      bill.isDtlModify = true
    },

    /** Takes a line off a saved application, at once. */
    async remove(line: BillLine) {
      if (openLines().length === 1) return toast(t('oneLast', '最少保留一个明细'))
      const { rowStatus: _status, ...gone } = line
      if (!bill.isModified || (await handleSave())) await bill.saveData({ del: [gone as BillLine], way: 'grid' })
    },

    lookAt: (line: BillLine) => page.openWith(groupPurchaseCollectionData, [line], `${folder}/commodityDetail`),
  }
}
