import type { Text } from '@/api'
import { hasDifferentValuesInFields } from '@/common'
import type { Candidate } from '../kept'
import type { SaleKind } from '../kinds'

/** The fields that orders must have in common to become one bill. */
const common: [field: string, label: Text][] = [
  ['saleTypeId', ['saleTypeName', '销售类型']],
  ['currencyId', ['purchaseOrderCurrencyName', '货币']],
  ['amountComputationModeId', ['AmountComputationModeName', '计算方式']],
  ['financeClassId', ['BookAccount', '账户']],
]

/** Why these sources can't become one bill: the fields in which they differ, or that only one source is allowed. */
export function choiceFault(
  { joins }: Pick<SaleKind, 'joins'>,
  chosen: Candidate[],
  isFromBill: boolean,
): { differing: Text[] } | { text: Text } | undefined {
  if (!chosen.length) return { text: ['toC_PleaseSelectDataFirst', '请先勾选数据'] }
  if (joins === 'alike') {
    const labels = hasDifferentValuesInFields(
      chosen,
      common.map(([field, [, label]]) => ({ field, label })),
    )
    const differing = common.filter(([, [, label]]) => labels.includes(label)).map(([, label]) => label)
    return differing.length ? { differing } : undefined
  }
  if (joins === 'any' || chosen.every(({ billCode }) => billCode === chosen[0].billCode)) return undefined
  return {
    text: isFromBill ? ['dtlSelectTips004', '不能选择多条来源单'] : ['dtlSelectTips005', '不能选择多条来源单的明细'],
  }
}

/** Lines as they are shown: below their bill and their product, which may be folded. */
export type SourceRow =
  | { key: string; bill: Candidate; lines: Candidate[] }
  | { key: string; product: Candidate; lines: Candidate[] }
  | { key: string; line: Candidate }

export function rowsOf(lines: Candidate[], isFolded: (key: string) => boolean): SourceRow[] {
  const group = (rows: Candidate[], nameOf: (row: Candidate) => unknown) => {
    const groups = new Map<unknown, Candidate[]>()
    for (const row of rows) groups.set(nameOf(row), [...(groups.get(nameOf(row)) ?? []), row])
    return [...groups.values()]
  }
  return group(lines, ({ billCode }) => billCode).flatMap((ofBill): SourceRow[] => [
    { key: `bill ${ofBill[0].billCode}`, bill: ofBill[0], lines: ofBill },
    ...group(ofBill, ({ productId }) => productId).flatMap((ofProduct): SourceRow[] => {
      const key = `product ${ofBill[0].billCode} ${ofProduct[0].productId}`
      return [
        { key, product: ofProduct[0], lines: ofProduct },
        ...(isFolded(key) ? [] : ofProduct.map((line) => ({ key: `line ${line.id}`, line }))),
      ]
    }),
  ])
}
