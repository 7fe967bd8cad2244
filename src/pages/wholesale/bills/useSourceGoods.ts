import { showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { wantsAnotherTry } from '@/bills/goods'
import { toast, usePage } from '@/platform'
import { selectSourceConfig, selectSourceResult, type SourceChoice } from './kept'
import type { SaleKind } from './kinds'
import { queryExsitDtl } from './saleBill'
import type { SaleHeader } from './saleHeader'
import { linesFrom } from './sourceLines'
import { sourceQuestion } from './sourceQuestion'
import type { useSaleStock } from './useSaleStock'

/** Goods from the bills that a bill is made of. Gives the way to the page where their lines are chosen. */
export function useSourceGoods(kind: SaleKind, bill: Bill<SaleHeader>, checkStock: ReturnType<typeof useSaleStock>) {
  const { t } = bill
  const page = usePage()

  /** A bill of orders has each SKU once, whichever order it came from. */
  async function add({ selection }: SourceChoice) {
    const known = kind.onlyOrdered
      ? await queryExsitDtl(
          kind,
          bill.id,
          selection.map((row) => Number(row.skuId)),
        )
      : []
    const fresh = selection.filter((row) => !known.some((line) => line.skuId === row.skuId))
    if (fresh.length < selection.length) toast(t('alreadyOnBill', '单据中已有的商品没有重复添加'))
    const lines = linesFrom(kind, bill, fresh)
    if (!lines.length || (kind.onlyOrdered && !(await checkStock({ add: lines })))) return
    // A call of their own brings no header.
    if (kind.calls.addSources && bill.id && bill.isModify && !(await bill.saveData())) return
    await bill.saveData({ add: lines })
  }
  async function selectSourceConfirm(choice: SourceChoice) {
    try {
      if (await bill.isReady()) return await add(choice)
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
