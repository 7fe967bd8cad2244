import type { Parameters } from '@/api'
import type { BillLine } from '@/bills/lines'
import { systemFormatNumber } from '@/common'
import { divide, multiply } from '@/common/posArithmetic'

/** A line of an application. */
export interface GroupLine extends BillLine {
  groupId?: number
  /** The application that it belongs to. */
  grouponReqId?: number
  brandId?: number
  seq?: number
  skuName?: string
  /** The specification, as this service spells it. */
  skuSpecValue?: string
}

/** Goods as the list of SKUs describes them. */
export interface GoodsRow {
  skuId: number
  skuCode: string
  skuName?: string
  productId: number
  productCode: string
  productName: string
  barcode: string
  specName?: string
  retailPrice: number
  discount?: number
  brandId: number
  mainPicture?: string
  remark?: string
  productProperty?: string
}

/** The details that are shown beside the name of the goods. */
export const specOf = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/** Cuts a price to the number of decimal places that the chain uses. */
const cut = (value: number | string, places: string | undefined, most = Infinity) =>
  Number(systemFormatNumber(value, { decimalLength: Number(places) || 0, min: 0, max: most })) || 0
const mostPrice = 9_999_999

/** The line with this quantity at its price. */
export const withQty = (line: BillLine, qty: number, { Sys0006 }: Parameters): BillLine => ({
  ...line,
  qty,
  payamount: cut(multiply(Number(line.payPrice), qty), Sys0006),
})

const atTerms = (line: BillLine, discount: number, payPrice: number, places: Parameters) =>
  withQty({ ...line, discount, payPrice }, Number(line.qty), places)

export function atDiscount(line: BillLine, typed: number | string, places: Parameters) {
  const discount = cut(typed, places.Sys0002, 1)
  return atTerms(line, discount, cut(multiply(line.retailPrice, discount), places.Sys0004, mostPrice), places)
}

/** A price that was agreed on stays, though its discount may have more digits than are written. */
export function atPrice(line: BillLine, typed: number | string, places: Parameters) {
  const payPrice = cut(typed, places.Sys0004, mostPrice)
  return atTerms(
    line,
    line.retailPrice ? cut(divide(payPrice, line.retailPrice), places.Sys0002, 1) : 1,
    payPrice,
    places,
  )
}

export function newLine(goods: GoodsRow, qty: number, places: Parameters): BillLine {
  const {
    skuId,
    skuCode,
    skuName = '',
    productId,
    productCode,
    productName,
    barcode,
    specName = '',
    retailPrice,
    discount,
    brandId,
    remark = '',
    productProperty = '',
  } = goods
  const line = {
    id: 0,
    skuId,
    skuCode,
    skuName,
    productId,
    productCode,
    productName,
    barcode,
    barCode: barcode,
    specValueName: specOf(specName, productProperty),
    skuSpecValue: specName,
    retailPrice,
    brandId,
    remark,
    productProperty,
    qty,
  }
  return atDiscount(line, discount || 1, places)
}
