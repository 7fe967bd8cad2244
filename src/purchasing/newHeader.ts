import { serverTime } from '@/common'
import type { Scope } from '@/store'
import type { PurchaseHeader, PurchaseKind } from './kind'

const empty = (...names: string[]) => Object.fromEntries(names.map((name) => [name, '']))
const zeros = (...names: string[]) => Object.fromEntries(names.map((name) => [name, 0]))

/** The header of a new bill, before anybody has chosen anything. */
export function newHeader(kind: PurchaseKind, { ouId, ouName, shop, supplier }: Scope): PurchaseHeader {
  return {
    ...empty(
      'billCode',
      'manualCode',
      'sourceBillNo',
      'remark',
      'priceModeName',
      'deptName',
      'settlementModeName',
      'amountComputationModeName',
      'paymentTermId',
      'billType',
      'billTypeName',
    ),
    ...zeros(
      'businessStatus',
      'priceModeId',
      'taxComputationModeId',
      'amountComputationModeId',
      'settlementModeId',
      'deptId',
      'qty',
      'baseUnitQty',
      'orgSettlementAmount',
      'settlementAmount',
      'orgTaxSettlementAmount',
      'taxSettlementAmount',
      'taxRate',
      'taxAmount',
    ),
    id: 0,
    billDate: serverTime(),
    status: 0,
    purchaseOuId: ouId,
    purchaseOuName: ouName,
    stockOuId: ouId,
    financeOuId: ouId,
    supplierId: supplier?.id ?? '',
    supplierName: supplier?.name ?? '',
    stockId: shop?.stockId ?? 0,
    stockName: shop?.stockName ?? '',
    currencyId: '',
    currencyName: '',
    exrateValue: 1,
    ...kind.newHeader?.(),
  } as unknown as PurchaseHeader
}
