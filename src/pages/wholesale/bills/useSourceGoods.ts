import { showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { wantsAnotherTry } from '@/bills/goods'
import { toast, usePage, withLoading } from '@/platform'
import { selectSourceConfig, selectSourceResult, type SourceChoice } from './kept'
import type { SaleKind } from './kinds'
import { queryExsitDtl } from './saleBill'
import type { SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'
import { linesFromSource } from './sourceLines'
import { sourceQuestion } from './sourceQuestion'
import type { useSaleStock } from './useSaleStock'

/** Goods from the bills that a bill is made of. Returns the function that opens the page to choose their lines. */
export function useSourceGoods(kind: SaleKind, bill: Bill<SaleHeader>, checkStock: ReturnType<typeof useSaleStock>) {
  const { t } = bill
  const page = usePage()

  /** The chosen goods as lines. A bill of orders has each SKU once, whichever order it came from. */
  async function linesOf({ selection }: SourceChoice) {
    const linesOnBill = kind.onlyOrdered
      ? await queryExsitDtl(
          kind,
          bill.id,
          selection.map((row) => Number(row.skuId)),
        )
      : []
    const newRows = selection.filter((row) => !linesOnBill.some((line) => line.skuId === row.skuId))
    if (newRows.length < selection.length) toast(t('alreadyOnBill', '单据中已有的商品没有重复添加'))
    return linesFromSource(kind, bill, newRows)
  }
  /** Returns false if it can be tried again. A failed save of lines asks by itself, and a bill that was sent takes none. */
  async function add(lines: SaleLine[]) {
    if (!lines.length || (kind.onlyOrdered && !(await checkStock({ add: lines })))) return true
    // Adding source lines doesn't send the header, so it is saved first.
    if (kind.calls.addSources && bill.id && bill.isModify && !(await bill.saveData())) return !bill.isModifiable
    await bill.saveData({ add: lines })
    return true
  }
  async function selectSourceConfirm(choice: SourceChoice) {
    try {
      // What is typed meanwhile would be gone: the bill is loaded anew with its new lines.
      const ask = async () => (await bill.isReady()) && linesOf(choice)
      const lines = await withLoading(t('loading', '加载中'), ask)
      if (lines && (await add(lines))) return
    } catch (error) {
      showError(error)
    }
    if (await wantsAnotherTry(t)) await selectSourceConfirm(choice)
  }
  page.onShow(() => selectSourceResult.take(selectSourceConfirm))

  return () => {
    const query = new URLSearchParams({
      type: String(kind.type),
      hasConfig: 'true',
      isDtl: 'true',
      billCode: bill.header.sbillNo ?? '',
    })
    return page.openWith(
      selectSourceConfig,
      sourceQuestion(kind, bill.header),
      `/pages/WholesaleApp/selectSource/selectSource?${query}`,
    )
  }
}
