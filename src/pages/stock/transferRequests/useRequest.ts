import { shallowRef } from 'vue'
import { openNew, useBill } from '@/bills/bill'
import { batchColumns, useForbiddenGoods, useTips } from '@/bills/goods'
import { takeHeader } from '@/bills/header'
import { useDeletion, useReview, type ReviewEvent } from '@/bills/review'
import { toast, usePage } from '@/platform'
import { allocationPrint, printBill, type PrintRow } from '@/print'
import type { SelectRow } from '@/select'
import { billLocks } from './fieldLocks'
import { salesInvConfig, setApplicationMainDataBack, setApplicationMainDataStorage } from './kept'
import { askLines, billType, request } from './request'
import { ownSide, sidePresets, partnerStocks, requestKind } from './requestKind'
import { useGoods } from './useGoods'
import { useRequestHeader } from './useRequestHeader'

const [barcode, productCode] = batchColumns
const goodsColumns = [
  barcode,
  { label: 'SKU', language: 'SKU', prop: 'skuCode' },
  productCode,
  { label: '商品名称', language: 'ProductName', prop: 'productName' },
  { label: '规格', language: 'specification', prop: 'spec' },
]

/** An allocation request: the composables of every bill, with what only this one does. */
export function useRequest() {
  const page = usePage()
  const from = page.query.text('from')
  const kind = requestKind(from)
  const bill = useBill(request)
  const { t, scope } = bill
  // An unsaved request of an older release has the areas' ids in place of their names: they have to be chosen again.
  if (!bill.id)
    for (const level of ['adAreaLevel1', 'adAreaLevel2', 'adAreaLevel3'] as const)
      if (Number(bill.header[level])) bill.header[level] = ''
  const partners = shallowRef<SelectRow[]>([])

  const header = useRequestHeader(bill, {
    kind,
    scope,
    locks: billLocks,
    parameters: () => bill.parameters.values,
    isAssigned: () => partners.value.length === 1,
    partners: () => partners.value,
    ouChanged: bill.getSystemParams,
  })
  const askUser = useTips()
  const goods = useGoods(bill, askUser)
  const { checkSafetyInv, checkProhibitProduct } = useForbiddenGoods(bill, askUser, { billType, cols: goodsColumns })

  async function mayReview(event: ReviewEvent) {
    if (!(await checkSafetyInv()) || (scope.isStore && !(await checkProhibitProduct()))) return false
    if (event === 'send')
      return goods.checkStock({}, { btnTxt: t('goToSendCheck', '继续送审'), hasAutoAdjust: bill.isModifiable })
    return event !== 'audit' || goods.checkStock({}, { btnTxt: t('goToCheck', '继续审核'), hasAutoAdjust: false })
  }
  const path = (method: string) => `InvMovereqManagement/${method}`
  const review = useReview(bill, {
    urls: {
      send: path('Send'),
      antiSend: path('AntiSend'),
      audit: path('Audit'),
      antiAudit: path('AntiAudit'),
      retrieval: path('Retrieval'),
    },
    noLines: ['addDetails', '请先添加明细!'],
    before: mayReview,
  })

  /** In the list of both directions, which is named "undefined", a store's user may only delete requests that this user has filed. */
  const isMine = () => {
    const mayDelete = !scope.isStore || from !== 'undefined' || Number(bill.header.createrId) === scope.userId
    if (!mayDelete) toast(t('invCantDelete', '当前用户不是开单用户, 无法删除单据!'))
    return mayDelete
  }

  async function begin(isFresh: boolean) {
    if (!(await bill.getSystemParams())) return
    partners.value = await partnerStocks(kind, scope)
    if (!isFresh) return
    const { values } = bill.parameters
    const sides = sidePresets(ownSide(kind, values), values, scope, partners.value)
    if (values.KC0072 === '0') sides.out.ou = sides.in.ou = true
    header.preset(sides, scope)
    if (sides.in.stock) await header.getRceivingInfo()
  }

  const open = () => (bill.id ? bill.loadData() : openNew(bill, begin))
  void open()

  page.onShow(() => setApplicationMainDataBack.take((edited) => takeHeader(bill, edited)))

  return {
    bill,
    kind,
    header,
    goods,
    review,
    open,
    deletion: useDeletion(bill, path('Delete'), isMine),

    /** Shows the sales and the stock of both warehouses. Quantities that are typed there are added like scanned goods. */
    async goSalesAndInv() {
      const { inOuId, inStockId, outOuId, outStockId } = bill.header
      if (!inStockId || !outStockId) return toast(t('invBothEnter', '调入仓库和调出仓库均必须填写'))
      if (bill.isModifiable && !(await goods.saveFirst())) return
      const { inStockName, outStockName } = bill.header
      const question = {
        billId: bill.id,
        inOuId,
        inStockId,
        outOuId,
        outStockId,
        productCodeOrProductName: '',
        skipCount: 0,
        maxResultCount: 25,
      }
      const route = 'applicationForAllocationWatchSalesAndInv'
      await page.openWith(
        salesInvConfig,
        { question, inStockName, outStockName, isModifiable: bill.isModifiable },
        `/pages/inv/applicationForAllocation/${route}/${route}`,
      )
    },

    /** Opens the page with the rest of the header, which returns it changed. */
    goMore: () =>
      page.openWith(
        setApplicationMainDataStorage,
        {
          data: bill.header,
          isModifiable: bill.isModifiable,
          defaParams: {
            from,
            ifShopQueryAssignment: partners.value.length === 1,
            systemParams: bill.parameters.values,
          },
        },
        '/pages/inv/applicationForAllocation/applicationForAllocationMore',
      ),

    print: () =>
      printBill({
        allowed: bill.can('Print'),
        isModified: bill.isModify || bill.isDtlModify,
        template: path('Print'),
        async record() {
          const { items, totals } = await askLines({ id: bill.id, maxResultCount: 999_999 })
          const lines = items as unknown as PrintRow[]
          return allocationPrint({ header: { ...bill.header }, lines, totals, rules: bill.parameters.values }, t)
        },
      }),
  }
}
