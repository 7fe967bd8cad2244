import { showError, type Text } from '@/api'
import { statusOptions } from '@/bills/list'
import { GET_DAY, plainDay } from '@/common'
import type { ListKind } from '@/lists'
import { withoutNameFields, named, purchaseFilter, restrict, type Query } from '@/purchasing'
import { rptBody, rptSum } from '@/reports/question'

/** A row of sums or a single line. The service gives them no ids. */
export type SummaryRow = Record<string, string | number>
export interface SummarySums {
  qty: number
  amount: number
  /** How many rows there are. */
  number: number
}

export interface Column {
  text: Text
  field: string
  isNumber?: boolean
}

const key = 'procurementInvSummarySheet'
const columns = {
  bill: { text: ['BillCode', '单号'], field: 'bill_code' },
  ou: { text: ['purchaseOuName', '采购组织'], field: 'ou_name' },
  contact: { text: ['isSupplierBool', '供应商'], field: 'contact_name' },
  supplier: { text: ['isSupplierBool', '供应商'], field: 'supplier_name' },
  stock: { text: ['stockName1', '仓库'], field: 'stock_name' },
  date: { text: ['BillDate', '开单日期'], field: 'bill_date' },
  code: { text: ['ProductCode', '商品编码'], field: 'product_code' },
  name: { text: ['ProductName', '商品名称'], field: 'product_name' },
  qty: { text: ['inOutQty', '出入库数量'], field: 'qty', isNumber: true },
  amount: { text: ['settlementAmount', '结算金额'], field: 'amount', isNumber: true },
} satisfies Record<string, Column>
const { bill, ou, contact, supplier, stock, date, code, name, qty, amount } = columns

/** The views of the summary, by their numbers. The first column is frozen. */
export const sheets: { text: Text; columns: Column[] }[] = [
  { text: ['byBill', '按单汇总'], columns: [bill, contact, stock, date, qty, amount] },
  { text: ['byProduct', '按商品汇总'], columns: [code, name, qty, amount] },
  { text: ['bySupplier', '按供应商汇总'], columns: [supplier, ou, qty, amount] },
  { text: ['byOu', '按组织汇总'], columns: [ou, qty, amount] },
]

/** `p_fh_type` is 1 for rows and 2 for totals. */
const buildRptQuery = (query: Query, p_fh_type: 1 | 2) => ({
  apiCode: key,
  queryCondition: Object.fromEntries(
    Object.entries<unknown>({ ...withoutNameFields(query), p_fh_type }).map(([field, value]) => [
      field,
      value instanceof Date ? plainDay(value) : value,
    ]),
  ),
})

/** Purchases and returns in a period. */
export const summarySheet = (): ListKind<Query, SummaryRow, SummarySums, { data: SummaryRow[] }> => ({
  pageKey: key,
  texts: key,
  service: 'report',
  url: 'RptApi/GetAll',
  pageFields: ['skipCount', 'maxResultCount'],
  pageSize: 25,
  query: ({ ouId, ouName }) => ({
    bill_code: '',
    bill_date_start: GET_DAY(-6, 'begin'),
    bill_date_end: GET_DAY(0, 'end'),
    bill_type: 0,
    business_status: 0,
    check_time_start: '',
    check_time_end: '',
    product_id: '',
    purchase_ou_id: [ouId],
    sheet: 0,
    status: [],
    stock_id: [],
    stock_ou_id: [ouId],
    supplier_id: [],
    tax_computation_mode_id: 2,
    [named('purchase_ou_id')]: ouName,
    [named('stock_ou_id')]: ouName,
  }),
  presets(query, { scope }) {
    const { supplierId, stockId } = restrict({}, scope)
    if (supplierId) Object.assign(query, { supplier_id: supplierId, [named('supplier_id')]: scope.supplier!.name })
    if (stockId) Object.assign(query, { stock_id: stockId, [named('stock_id')]: scope.shop!.stockName })
  },
  sentFields: (query) => rptBody(buildRptQuery(query, 1)),
  async rows(answer, query) {
    const items = (answer.data ?? []).map((row) => ({
      ...row,
      ...(row.bill_date && { bill_date: plainDay(row.bill_date) }),
    }))
    // The rows are shown even without their totals; then an empty page ends the list.
    const totals =
      (await rptSum<SummarySums>({ ...buildRptQuery(query, 2), skipCount: 0, maxResultCount: 25 }).catch(showError)) ??
      undefined
    return { items, totalCount: totals?.number ?? Infinity, totals }
  },
  tabs: sheets.map(({ text }, sheet) => ({
    text,
    fields: { sheet },
    parts: [
      { text: ['all', '全部'], fields: { tax_computation_mode_id: 2 } },
      { text: ['TaxIncluded', '含税'], fields: { tax_computation_mode_id: 0 } },
      { text: ['NoTax', '未税'], fields: { tax_computation_mode_id: 1 } },
    ],
  })),
  search: [{ field: 'bill_code', text: ['BillCode', '单号'] }],
  filters: [
    { kind: 'dates', label: ['BillDate', '开单日期'], from: 'bill_date_start', to: 'bill_date_end' },
    { kind: 'dates', label: ['effectiveDate', '生效日期'], from: 'check_time_start', to: 'check_time_end' },
    purchaseFilter('inquiredOu', key, 'purchase_ou_id'),
    purchaseFilter('supplier', key, 'supplier_id'),
    purchaseFilter('stockOu', key, 'stock_ou_id'),
    {
      ...purchaseFilter('stock', key, 'stock_id'),
      needs: ({ stock_ou_id }) => ((stock_ou_id as unknown[]).length ? undefined : ['stockOuName', '库存组织']),
    },
    { kind: 'choice', label: ['BillStauts', '单据状态'], field: 'status', options: statusOptions },
    {
      kind: 'choice',
      label: ['serviceStatus', '业务状态'],
      field: 'business_status',
      options: [
        { value: 0, text: ['all', '全部'] },
        { value: 1, text: ['NotGenerated', '未生成'] },
        { value: 2, text: ['Generated', '已生成'] },
      ],
    },
  ],
})
