import type { Text, Translate } from '@/api'
import { withBatch } from '@/batches'
import type { Fact } from '@/changes'
import { fullDayText, FLOAT_CALC } from '@/common'
import type { Bill, BillHeader, BillKind } from '../kind'
import type { BillLine } from '../../lines/line'

/** The fields that headers show, under the names that all services share. */
const headerTexts: Record<string, Text> = {
  ouName: ['businessOrganization', '业务组织'],
  outOuName: ['outOu', '调出组织'],
  inOuName: ['inOu', '调入组织'],
  inOuIdName: ['inOu', '调入组织'],
  purchaseOuName: ['purchaseOuName', '采购组织'],
  saleOuName: ['saleOu', '销售组织'],
  stockOuName: ['stockOuName', '库存组织'],
  outStockName: ['transferStockName', '调出仓库'],
  inStockName: ['inStockName', '调入仓库'],
  stockName: ['stockName', '仓库名称'],
  shopName: ['ShopName', '店铺名称'],
  supplierName: ['isSupplierBool', '供应商'],
  customerName: ['customerName', '客户'],
  sourceObjectTypeName: ['sourceObjectType', '往来类型'],
  sourceObjectName: ['sourceObject', '往来对象'],
  moveModeName: ['moveMode', '调拨方式'],
  otherOutTypeName: ['otherOutType', '出库类型'],
  otherInTypeName: ['otherInType', '入库类型'],
  otherOutBilltypeName: ['billType', '单据类型'],
  otherInBilltypeName: ['billType', '单据类型'],
  billTypeName: ['BillType', '单据类型'],
  saleTypeName: ['saleTypeName', '销售类型'],
  returnTypeName: ['salesTips02', '退货类型'],
  changeFieldName: ['ChangeField', '变更字段'],
  responsibilityAttributionName: ['ResponsibilityAttribution', '责任归属'],
  priceModeName: ['PriceMode', '取价方式'],
  settlementModeName: ['SettlementType', '结算类型'],
  financeClassName: ['BookAccount', '账户'],
  purchaser: ['purchaser', '采购员'],
  saleEmployeeName: ['SaleEmployee', '业务员'],
  picker: ['picker', '经手人'],
  inspector: ['outInspector', '验货人'],
  outPicker: ['outPicker', '拣货人'],
  outInspector: ['outInspector', '验货人'],
  outChecker: ['outChecker', '复核人'],
  deptName: ['dept', '部门'],
  currencyName: ['currency', '币种'],
  receiverName: ['receiverName', '收货人'],
  receiverPhone: ['receiverPhone', '收货电话'],
  contactPerson: ['contactPerson', '联系人'],
  phone: ['phone', '联系电话'],
  completeAddress: ['completeAddress', '收货地址'],
  transportModeName: ['modeTransport', '运输方式'],
  transportMethodName: ['modeTransport', '运输方式'],
  logisticsName: ['logisticsCompany', '物流公司'],
  freight: ['freight', '运费'],
  expressRemark: ['expressRemark', '快递备注'],
  manualCode: ['ManualCode', '手工单号'],
  remark: ['remark', '备注'],
}
const headerDays: Record<string, Text> = {
  billDate: ['BillDate', '开单日期'],
  preOutDate: ['preOutDate', '预计调出'],
  outdate: ['issueDate', '出库日期'],
  indate: ['inDate', '入库日期'],
  deliveryDate: ['deliveryDate', '交货日期'],
  arrivalDate: ['arrivalDate', '到货日期'],
  outDate: ['DnDate', '出货日期'],
  dnDate: ['DnDate', '出货日期'],
  returnDate: ['ReturnDate', '退货日期'],
}
/** Header fields that hold only an id. A change is reported without the value. */
const headerNumbers: Record<string, Text> = {
  purchaseTypeId: ['purchaseOrderPurchaseTypeName', '采购类型'],
  returnTypeId: ['returnType', '退货类型'],
  paymentTermId: ['paymentTerms', '付款条件'],
  amountComputationModeId: ['AmountComputationModeName', '计算方式'],
  taxComputationModeId: ['TaxComputationMode', '计税方式'],
}

export type Shown<H> = Pick<Bill<H & BillHeader>, 'header' | 'lines' | 'totalQty'>

/** Identifies goods, which may come in batches, or printed with a motif. */
export const lineKey = ({ skuId, batchNo, screenId }: Pick<BillLine, 'skuId' | 'batchNo'> & { screenId?: unknown }) =>
  `line ${skuId} ${batchNo ?? ''}${screenId ? ` ${screenId}` : ''}`
export const isOfLine = ({ key }: Fact) => key.startsWith('line ')
/** The number of pieces of an article in these facts, across all its batches. */
export const piecesOfSku = (facts: Fact[], skuId: number) =>
  facts
    .filter((fact) => isOfSku(fact, skuId) && !fact.isWordless)
    .reduce((sum, { text }) => FLOAT_CALC.add(sum, Number(text)), 0)
export const isOfSku = ({ key }: Fact, skuId: number) => key.startsWith(`line ${skuId} `)

/** The facts that a page shows of a bill's lines. The same goods may stand in several lines. */
export function factsOfLines<H extends BillHeader>(
  { qtyKey, amountKey }: BillKind<H>,
  lines: BillLine[],
  t: Translate,
) {
  const facts = new Map<string, Fact>()
  const add = (key: string, label: string, value: unknown, isWordless?: boolean) => {
    const text = String(FLOAT_CALC.add(Number(facts.get(key)?.text ?? 0), Number(value || 0)))
    facts.set(key, { key, label, text, isWordless })
  }
  for (const line of lines) {
    if (line.rowStatus === 'del') continue
    const key = lineKey(line)
    const article = [line.productName, line.specValueName ?? line.specName, line.screenName].filter(Boolean).join(' ')
    const name = withBatch(article, line.batchNo)
    add(key, name, line[qtyKey])
    // Amounts may be hidden from the user: a change is reported without them.
    if (amountKey) add(`${key} amount`, `${name} ${t('amount', '金额')}`, line[amountKey], true)
  }
  return [...facts.values()]
}

/** The facts that a page shows of a bill. */
export function factsOfBill<H extends BillHeader>(
  kind: BillKind<H>,
  { header, lines, totalQty }: Shown<H>,
  t: Translate,
): Fact[] {
  const fields = header as object as Record<string, unknown>
  const facts = (rows: Record<string, Text>, textOf: (value: unknown) => string) =>
    Object.entries(rows).map(([key, label]) => ({ key, label: t(...label), text: textOf(fields[key]) }))
  const area = [1, 2, 3].map((level) => fields[`adAreaLevel${level}`] ?? '')
  const all = [
    ...facts(headerTexts, (value) => String(value ?? '')),
    ...facts(headerDays, (value) => (value ? fullDayText(value as string) : '')),
    ...facts(headerNumbers, (value) => String(value ?? '')).map((fact) => ({ ...fact, isWordless: true })),
    { key: 'area', label: t('area', '所在地区'), text: area.join(' '), isWordless: true },
    ...(kind.alsoShown?.(header as H, t) ?? []),
    ...factsOfLines(kind, lines, t),
    { key: 'totalQty', label: t('TotalQty', '总数量'), text: String(totalQty) },
  ]
  // A kind's own names for fields replace the common ones.
  return [...new Map(all.map((fact) => [fact.key, fact])).values()]
}
