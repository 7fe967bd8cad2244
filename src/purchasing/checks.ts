import type { ParameterCode, Parameters, Translate, Text } from '@/api'
import type { Fault } from '@/records'
import type { PurchaseHeader } from './kind'

interface Check {
  field: keyof PurchaseHeader
  text: Text
  /** Whether the field is needed, where that isn't always so. */
  when?: (parameters: Parameters, header: PurchaseHeader) => boolean
  /** 0 counts as a value. */
  takesZero?: boolean
}

const isOn = (code: ParameterCode) => (parameters: Parameters) => Number(parameters[code]) === 1

const checks = {
  ou: { field: 'purchaseOuId', text: ['PleaseSelectPurchasingOrganization', '请选择采购组织'] },
  supplier: { field: 'supplierId', text: ['PleaseSelectSupplier', '请选择供应商！'] },
  stock: { field: 'stockId', text: ['PleaseSelectWarehouseName', '请选择仓库名称！'] },
  purchaseType: { field: 'purchaseTypeId', text: ['PleaseSelectProcurementType', '请选择采购类型！'] },
  /** Only needed where the chain no longer uses a price mode that suppliers may still have. */
  newPriceMode: { field: 'priceModeId', text: ['SelectPricingMethod', '请选择取价方式！'], when: isOn('CG0015') },
  priceMode: { field: 'priceModeId', text: ['SelectPricingMethod', '请选择取价方式！'] },
  computation: {
    field: 'amountComputationModeId',
    text: ['pleaseSelectComputation', '请选择计算方式'],
    takesZero: true,
  },
  dept: { field: 'deptId', text: ['PleaseSelectDepartment', '请选择部门！'], when: isOn('CG0018') },
  returnType: { field: 'returnTypeId', text: ['SelectReturnType', '请选择退货类型！'], takesZero: true },
  outDate: { field: 'outDate', text: ['SelectShippingDate', '请选择出货日期！'] },
  deliveryDate: { field: 'deliveryDate', text: ['PleaseSelectDeliveryDate', '请选择交货日期！'] },
  arrivalDate: { field: 'arrivalDate', text: ['PleaseSelectDeliveryDate', '请选择交货日期！'] },
  billDate: { field: 'billDate', text: ['pleaseSelectBillDate', '请选择开单日期'] },
  settlement: {
    field: 'settlementModeId',
    text: ['PleaseSelectSettlementType', '请选择结算类型！'],
    when: (parameters, { id }) => !id && isOn('CG0012')(parameters),
  },
  currency: { field: 'currencyId', text: ['PleaseCheckCurrency', '请检查货币'] },
  rate: { field: 'exrateValue', text: ['noExrate', '所选货币未设置汇率，必须设置汇率才能保存单据'] },
  billType: { field: 'billType', text: ['SelectDocumentType', '请选择单据类型'] },
} satisfies Record<string, Check>

export type CheckName = keyof typeof checks

const isMissing = (value: unknown, takesZero = false) => value === '' || value == null || (value === 0 && !takesZero)

/** The first field that a bill lacks. */
export function missingField(
  names: CheckName[],
  header: PurchaseHeader,
  parameters: Parameters,
  t: Translate,
): Fault | undefined {
  const found = names
    .map((name): Check => checks[name])
    .find(({ field, when, takesZero }) => (when?.(parameters, header) ?? true) && isMissing(header[field], takesZero))
  return found && { field: found.field, text: t(...found.text) }
}

/** The terms that a supplier must have before anything is bought there. */
const settings: [field: keyof PurchaseHeader, name: Text, takesZero: boolean][] = [
  ['taxComputationModeId', ['TaxComputationMode', '计税方式'], true],
  ['priceModeId', ['PriceMode', '取价方式'], false],
  ['paymentTermId', ['paymentTerms', '付款条件'], false],
  ['amountComputationModeId', ['AmountComputationModeName', '计算方式'], true],
]

export function missingSetting(header: PurchaseHeader, t: Translate): Fault | undefined {
  const found = settings.find(([field, , takesZero]) => isMissing(header[field], takesZero))
  return (
    found && {
      field: 'supplierId',
      text: t('PleaseSetxxofSupplierxx', '请设置供应商{0}的{1}。', header.supplierName, t(...found[1])),
    }
  )
}
