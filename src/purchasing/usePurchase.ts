import { reactive } from 'vue'
import { call, type Parameters as Settings, type Text } from '@/api'
import { isRepeatedIn } from '@/batches'
import { openNew, useBill, type Bill } from '@/bills/bill'
import { askToRecount, useTips } from '@/bills/goods'
import { takeHeader } from '@/bills/header'
import { changeDtlQty, type BillLine, type ProductGroup } from '@/bills/lines'
import { useDeletion } from '@/bills/review'
import { FLOAT_CALC, patch } from '@/common'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { useScope } from '@/store'
import { firstTerms } from './firstTerms'
import { purchaseHeader, purchaseHeaderResult, refreshDetailStatus } from './kept'
import type { PurchaseHeader, PurchaseKind } from './kind'
import { done } from './kinds/result'
import { pagesOf } from './pagesOf'
import { path, purchaseBill } from './purchaseBill'
import { usePictures } from './usePictures'
import { quantity, type Sums } from './purchaseLines'
import { savingOf, type Objection } from './savingOf'
import { useOpenQuantities } from './useOpenQuantities'
import { useSums } from './useSums'

/** The largest quantity with as many digits as the chain allows. */
export const mostPieces = ({ Sys0011 }: Settings) => Number('9'.repeat(Number(Sys0011) || 6))

/** A purchase bill: what every bill does, with lines that have prices and are saved by themselves. */
export function usePurchase(kind: PurchaseKind) {
  const page = usePage()
  const scope = useScope()
  const askUser = useTips()
  const state = reactive({ sums: { amount: 0, tax: 0 } as Sums, productionDate: '' })
  const objection: Objection = { isMeant: false }
  const bill: Bill<PurchaseHeader> = useBill(
    purchaseBill(kind, {
      bill: () => bill,
      scope,
      day: () => state.productionDate,
      refused: (refusal) => (objection.refusal = refusal),
      isUserMakeSure: () => objection.isMeant,
    }),
  )
  const { t } = bill
  const updateSums = useSums(kind, bill, state)
  const openQuantities = useOpenQuantities(bill, kind)
  const pictures = kind.pictures && usePictures(bill, kind.pictures)
  /** A photo that arrives during a save would be lost: the header is loaded anew after it. */
  const mayGoOut = () => !pictures || pictures.uploads.mayGoOut()
  const { saveTyped, ...saving } = savingOf(bill, objection, { askUser, complete })
  const { saveLines, handleSave } = saving

  /** A bill that came from another system brings all of its goods. Only an arrival takes others all the same. */
  const takesMore = () => bill.isModifiable && (kind.scan === 'plain' || Number(bill.header.extSbillType) !== 4)

  /** Takes a typed quantity into a line: at least one, unless the line came with none, and no more than its source allows. */
  function takeQty(line: BillLine, qty: number) {
    const maxQty = openQuantities.mostOf(line, mostPieces(bill.parameters.values))
    const minQty = line.originQty === 0 ? 0 : 1
    if (qty > maxQty) toast(t('onlySoMany', '最多 {0} 件，多出 {1} 件', maxQty, FLOAT_CALC.subtract(qty, maxQty)))
    else if (qty < minQty && maxQty) toast(t('atLeastOnePiece', '每行至少 1 件，没有的商品请删除'))
    patch(line, quantity(line, Math.min(Math.max(qty, minQty), maxQty)))
    updateSums()
  }

  const loadTerms = () => firstTerms(kind, bill.header, bill.parameters.values)
  /** Before a save, loads the terms that couldn't be loaded when the bill began. What has been chosen since stays. */
  async function complete() {
    const { header } = bill
    if (header.currencyId && (!header.supplierId || header.billType)) return
    const loadedTerms = await withLoading(t('loading', '加载中'), loadTerms)
    const filledFields = Object.fromEntries(Object.entries(header).filter(([, value]) => value))
    const { currencyId, currencyName, exrateValue, exrateModeId } = { ...header, ...loadedTerms }
    // Nobody can choose the currency.
    patch(header, loadedTerms, filledFields, { currencyId, currencyName, exrateValue, exrateModeId })
  }

  const begin = () =>
    bill.id
      ? bill.loadData()
      : openNew(bill, async (isFresh) => {
          if ((await bill.getSystemParams()) && isFresh) patch(bill.header, await loadTerms())
        })
  void begin()
  page.onShow(() => {
    purchaseHeaderResult.take((edited) => takeHeader(bill, edited))
    // The page with the sources has added lines to the bill.
    refreshDetailStatus.take(() => bill.loadOwn())
  })

  const requestTo = (method: string) => async () =>
    done(await call.post(kind.service, path(kind, method), { id: bill.id, ouId: bill.header.ouId }))

  const clearQty = (questionText?: Text) =>
    changeDtlQty(bill, {
      questionText,
      clears: true,
      successText: ['ClearSuccess', '清除成功'],
      send: requestTo('SetQtyZeroBillDtl'),
    })

  return {
    bill,
    state,
    kind,
    askUser,
    path: (method: string) => path(kind, method),
    open: openQuantities,
    begin,
    pictures,
    mayGoOut,
    ...saving,
    takesMore,
    mayTakeMore: async () => takesMore() && saving.mayEnter(),

    setQty: takeQty,

    /** Sets the same quantity for all colours and sizes. A SKU that stands in several batches keeps its quantities. */
    async setEach(product: ProductGroup, qty: number) {
      const lines = await bill.linesOf(product)
      await openQuantities.learn()
      const isOneOfSeveral = isRepeatedIn(lines)
      if (lines.some(isOneOfSeveral)) toast(t('severalLinesKept', '有多行明细的规格没有改动，请逐行修改'))
      for (const line of lines) {
        if (isOneOfSeveral(line)) continue
        const qtyBefore = Number(line.qty ?? 0)
        takeQty(line, qty)
        line.rowStatus = 'upd'
        bill.totalQty = FLOAT_CALC.add(bill.totalQty, FLOAT_CALC.subtract(Number(line.qty), qtyBefore))
      }
      bill.isDtlModify = true
    },

    async removeLines(lines: BillLine[]) {
      if (!bill.isModifiable || !(await saveTyped())) return
      if (await dialogs.destroy(t('ConfirmDeleteCurrentProduct', '确定删除当前商品?'), t('Delete', '删除')))
        await saveLines({ del: lines })
    },

    /** Shows only the products that hold this text. */
    search: async (text: string) => (!bill.isModified || (await handleSave())) && bill.search(text),

    goMore: () =>
      page.openWith(
        purchaseHeader,
        {
          header: { ...bill.header },
          hasLines: bill.lines.length > 0 || !!bill.searched,
          isOpen: bill.isModifiable,
          keepsDept: !!bill.loadedHeader().deptId && !!bill.header.sourceBillNo,
        },
        `/${pagesOf(kind).header}`,
      ),

    clearQty: () => clearQty(['clearTheQuantity', '确定要清除数量吗？']),
    /** Whether pieces may be scanned: the source must still allow some, or the user counts anew. */
    mayTakePieces: async () =>
      !(openQuantities.isCounted() && bill.totalQty > 0 && state.sums.open === 0) ||
      askToRecount(bill, () => clearQty()),
    getSourceQty: () =>
      changeDtlQty(bill, {
        // The pieces of a search aren't all that the bill has.
        questionText: bill.totalQty || bill.searched ? ['ConfirmSourceQty', '确认获取来源单数量？'] : undefined,
        successText: ['GetScmSaleAgentOtherJob2', '获取成功'],
        send: requestTo('SetQtyFromSourceBillDtl'),
      }),

    deletion: useDeletion(
      bill,
      () => call.delete(kind.service, path(kind, 'Delete'), { id: bill.id, ouId: bill.header.purchaseOuId || 0 }),
      () => {
        const isOwn = !scope.isStore || page.query.has('from') || Number(bill.header.createrId) === scope.userId
        if (!isOwn) toast(t('invCantDelete', '当前用户不是开单用户, 无法删除单据!'))
        return isOwn
      },
    ),
  }
}
export type Purchase = ReturnType<typeof usePurchase>
