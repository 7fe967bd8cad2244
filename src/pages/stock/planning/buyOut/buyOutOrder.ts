import { call, rowsFrom, withLists, type Translate, type Text } from '@/api'
import type { BillHeader, BillKind, RecentBill } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import type { Status } from '@/bills/review'
import { FLOAT_CALC } from '@/common'
import type { Scope } from '@/store'
import { linePage, sentLine, specsOf, type GoodsRow, type PlannedLine } from '../goodsRow'

/** A line of goods that are bought out. */
export interface BuyOutLine extends PlannedLine {
  /** The pieces that have left for the shop, and those that came back. */
  shipmentQty?: number
  returnQty?: number
}

export interface BuyOutHeader extends BillHeader {
  ouId: number
  ouName: string
  shopId: number
  shopName: string
  status: Status
  buyOutId: number
  buyOutName: string
  buyOutType: number
  buyOutsTypeName: string
  stockId: number
  stockName: string
  paymentWayName: string
  paymentRatio: number | ''
  paymentStatus?: number
  paymentStatusName?: string
  isDistribution?: number
  detail: BuyOutLine[]
}

/** An order without a scheme. Another organisation or shop has other schemes, and another scheme other warehouses. */
export const noStock = { stockId: 0, stockName: '' }
export const noScheme = {
  ...noStock,
  buyOutId: 0,
  buyOutName: '',
  buyOutType: 0,
  buyOutsTypeName: '',
  paymentWay: 0,
  paymentWayName: '',
  paymentRatio: '' as const,
}

const newHeader = ({ ouId, ouName, shop }: Scope): BuyOutHeader => ({
  id: 0,
  ouId,
  ouName,
  shopId: shop?.id ?? 0,
  shopName: shop?.name ?? '',
  status: '',
  ...noScheme,
  paymentStatus: 0,
  paymentStatusName: '',
  isDistribution: 0,
  remark: '',
  detail: [],
})

/** Goods of this type come out of the warehouse that the order names. */
export const needsStock = ({ buyOutType }: Pick<BuyOutHeader, 'buyOutType'>) => buyOutType === 2

const pleaseSelect = (t: Translate, ...[key, name]: Text) => t('selectSomething', `请选择${name}`, t(key, name))

/** The message for the first field that an order needs before it takes goods. */
export function headFault(header: BuyOutHeader, t: Translate) {
  if (!header.ouId) return { field: 'ou', text: t('PleaseBusinessOu', '请选择业务组织!') }
  if (!header.shopId) return { field: 'shop', text: t('PleaseSelectShopName', '请选择店铺!') }
  if (needsStock(header) && !header.stockId)
    return { field: 'stock', text: pleaseSelect(t, 'DeliveryStockName', '发货仓库') }
  if (!header.buyOutId) return { field: 'buyOut', text: pleaseSelect(t, 'BuyoutPlan', '买断方案') }
}

export const withQty = (line: BillLine, qty: number): BillLine => ({
  ...line,
  qty,
  amount: FLOAT_CALC.multiply(qty, Number(line.price ?? 0)),
})

export function newLine(row: GoodsRow, orderId: number, price: number): BillLine {
  const { skuId, skuCode, productId, productCode, productName, retailPrice, barcode } = row
  const specs = specsOf(row)
  const specification = (!row.spec1 && row.specName) || specs.join(',')
  const line = {
    id: 0,
    orderId,
    skuId,
    skuCode,
    productId,
    productCode,
    productName,
    retailPrice,
    barcode,
    barCode: barcode,
    price,
    colorName: specs[0] ?? '',
    sizeName: specs[1] ?? '',
    specification,
    specValueName: specification,
  }
  return withQty(line, Number(row.qty))
}

async function fetchRecent({ ouId, shopId }: BuyOutHeader, since: Date): Promise<RecentBill[]> {
  interface Row extends Omit<RecentBill, 'text'> {
    shopName: string
    qty: number
  }
  const rows = rowsFrom<Row>(
    await call.post('mPlan', 'BuyOutOrder/GetList', {
      RouteName: 'buyOutBill',
      ouId: [ouId],
      shopId: [shopId],
      createdTimeS: since,
      skipCount: 0,
      maxResultCount: 50,
    }),
  )
  return rows.map((row) => ({ ...row, text: `${row.shopName} × ${row.qty}` }))
}

/** An order for goods that a shop buys out under a scheme. It is saved whole. */
export function buyOutKind(scope: Scope): BillKind<BuyOutHeader> {
  /** Header and lines are one answer. */
  let orderRequest: Promise<BuyOutHeader> | undefined
  const get = (id: number) =>
    (orderRequest ??= call
      .get<BuyOutHeader>('mPlan', 'BuyOutOrder/Get', { id })
      .then((order) => withLists(order, 'detail'))
      .finally(() => (orderRequest = undefined)))

  return {
    pageKey: 'buyOutBill',
    service: 'mPlan',
    qtyKey: 'qty',
    hasCodes: false,
    amountKey: 'amount',
    parameters: { own: {}, bill: {}, ouOf: (header) => header.ouId },
    newHeader: () => newHeader(scope),
    statusOf: (header) => header.status,
    creatorOf: (header) => header.createrId,
    fetchHeader: get,
    fetchLines: async (id, skip) => linePage((await get(id)).detail, skip, 'specification'),
    recent: fetchRecent,
    savedWhole: {
      merge: (line, row) => ({ ...withQty(line, FLOAT_CALC.add(Number(line.qty), Number(row.qty))), isChange: true }),
    },

    check(header, lines, t) {
      return (
        headFault(header, t) ??
        (lines.some((line) => line.rowStatus !== 'del') ? undefined : t('PleaseAddDetails', '请先添加明细！'))
      )
    },
    save: (header, _changes, lines) =>
      (header.id ? call.put : call.post)<{ id: number }>('mPlan', `BuyOutOrder/${header.id ? 'Update' : 'Create'}`, {
        ...header,
        detail: lines.map(sentLine),
        debounce: true,
      }),
  }
}
