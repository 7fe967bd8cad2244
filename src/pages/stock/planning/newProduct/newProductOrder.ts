import { call, rowsFrom, type Translate } from '@/api'
import type { BillHeader, BillKind, RecentBill } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { SET_BUTTONS, type Status } from '@/bills/review'
import { FLOAT_CALC, serverTime } from '@/common'
import type { Scope } from '@/store'
import { assumedCalls } from '../calls'
import { linePage, sentLine, specsOf, type GoodsRow, type PlannedLine } from '../goodsRow'
import { launchDateOf, launchDay } from './launchDate'

/** A line of new goods. */
export interface NewProductLine extends PlannedLine {
  /** The same as `qty`, which the service keeps twice. */
  total?: number
  /** The first day on which a shop sells the goods. */
  launchDate?: string
}

export interface NewProductHeader extends BillHeader {
  ouId: number
  ouName: string
  shopId: number | ''
  shopName: string
  opareaId?: number
  status: Status
  /** 1 first supply of new goods, 2 replenishment. */
  orderType: number
  orderTypeName: string
  isBuyOut: boolean
  productYear: string
}

export const isReplenishment = ({ orderType }: Pick<NewProductHeader, 'orderType'>) => orderType === 2

const texts = (...names: string[]) => Object.fromEntries(names.map((name) => [name, '']))

function newHeader({ ouId, ouName }: Scope, from: string) {
  const type =
    from === 'repairInvoice' ? { orderType: 2, orderTypeName: '补货' } : { orderType: 1, orderTypeName: '新品首配' }
  return {
    ...texts(
      'billCode',
      'shopId',
      'shopName',
      'shopCode',
      'deptId',
      'checker',
      'remark',
      'manualCode',
      'productYear',
      'sourceObjectTypeid',
      'sourceObjectId',
      'sourceObjectName',
    ),
    id: 0,
    groupId: 0,
    ouId,
    ouName,
    qty: 0,
    payamount: 0,
    printCount: 0,
    inStatus: 0,
    status: 0,
    ...type,
    isBuyOut: false,
    isTransverse: false,
    assortmentEnabled: false,
    isImport: false,
    billDate: serverTime(),
    otherInTypeid: 0,
    detail: [],
  } as unknown as NewProductHeader
}

/** Quantity, total and amounts always agree, whether or not a price has come. */
export const withQty = (line: BillLine, qty: number): NewProductLine => ({
  ...line,
  qty,
  total: qty,
  amount: FLOAT_CALC.multiply(Number(line.price ?? 0), qty),
  payamount: FLOAT_CALC.multiply(line.retailPrice ?? 0, qty),
})

export function newLine(row: GoodsRow): BillLine {
  const { skuId, skuCode, productId, productCode, productName, retailPrice, barcode } = row
  const [colorName = '', sizeName = ''] = specsOf(row)
  const specgroupName = (!row.spec1 && row.specName) || [colorName, sizeName].filter(Boolean).join('/')
  const line = {
    id: 0,
    orderId: 0,
    skuId,
    skuCode,
    productId,
    productCode,
    productName,
    skcCode: (row as { skcCode?: string }).skcCode,
    retailPrice,
    barcode,
    barCode: barcode,
    specgroupName,
    specValueName: specgroupName,
    colorName,
    sizeName,
    launchDate: launchDateOf(row),
    assortmentId: 0,
    assortmentName: '',
    display: 0,
    sales: 0,
    seq: 0,
    right: 0,
    skcName: null,
    brandCode: null,
    brandName: '',
  }
  return withQty(line, Number(row.qty))
}

/** The message for a missing organisation or shop, which must be known before anything else. */
function headFault({ ouId, shopId }: NewProductHeader, t: Translate) {
  if (!ouId) return { field: 'OuId', text: t('PleaseBusinessOu', '请选择业务组织!') }
  if (!shopId) return { field: 'ShopId', text: t('PleaseSelectShopName', '请选择店铺名称!') }
}

async function fetchRecent({ ouId, shopId }: NewProductHeader, since: Date): Promise<RecentBill[]> {
  interface Row extends Omit<RecentBill, 'text'> {
    shopName: string
    qty: number
  }
  const rows = rowsFrom<Row>(
    await call.post('mPlan', assumedCalls.newProductList, {
      RouteName: 'newProductOrder',
      ouId: [ouId],
      shopId: [shopId],
      createdTimeS: since,
      skipCount: 0,
      maxResultCount: 50,
    }),
  )
  return rows.map((row) => ({ ...row, text: `${row.shopName} × ${row.qty}` }))
}

/** An order of new goods for a shop, or a replenishment kept among them. It is saved whole. */
export const newProductKind = (scope: Scope, from: string): BillKind<NewProductHeader> => ({
  pageKey: 'newProductOrder',
  service: 'mPlan',
  qtyKey: 'qty',
  hasCodes: false,
  amountKey: 'amount',
  parameters: { own: {}, bill: {}, ouOf: (header) => header.ouId },
  newHeader: () => newHeader(scope, from),
  statusOf: (header) => header.status,
  creatorOf: (header) => header.createrId,
  fetchHeader: (id) => call.get('mPlan', 'NewProductOrder/Get', { id }),
  fetchLines: async (id, skip) =>
    linePage(rowsFrom(await call.get('mPlan', 'NewProductOrder/GetHorizontalDtl', { id })), skip, 'specgroupName'),
  recent: fetchRecent,
  // The audit of an order can't be taken back here.
  buttonsFor: (status) => SET_BUTTONS(status).map((button) => ({ ...button, isLocked: button.event === 'antiAudit' })),
  // If the same goods are entered again, the new quantity replaces the old one instead of being added.
  savedWhole: { merge: (line, row) => ({ ...withQty(line, Number(row.qty)), isChange: true }) },

  check(header, lines, t) {
    const linesLeft = lines.filter((line) => line.rowStatus !== 'del')
    const fault = headFault(header, t)
    if (fault) return fault
    if (!linesLeft.length) return t('OrdelDetailRequired', '订单明细必填')
    if (linesLeft.some((line) => line.qty === ''))
      return t('Detail_quantity_cant_be_empty_or_not_is_', '明细数量不能为空!')
    if (!isReplenishment(header) && linesLeft.some((line: NewProductLine) => !launchDay(line.launchDate)))
      return t('DetailLaunchDateCantBeEmpty', '明细上市日期不能为空!')
  },
  async save(header, _changes, lines) {
    const body = {
      ...header,
      productYear: header.productYear || '0',
      detail: lines.map(sentLine),
      isApp: true,
      debounce: true,
    }
    if (!header.id) return call.post('mPlan', 'NewProductOrder/Create2', body)
    await call.put('mPlan', 'NewProductOrder/Update2', body)
    return { id: header.id }
  },
})
