/** Default values of a line, which aren't stored with each line. */
export const usual = {
  productProperty: '',
  packagePGroupId: 0,
  sourceBillTypeId: 0,
  sourceBillNo: '',
  sourceSeq: 0,
  posOrderId: 0,
  activiteId: 0,
  activiteTypeId: 0,
  activityCode: '',
  activityName: '',
  matchRule: false,
  activiteId1: 0,
  activiteTypeId1: 0,
  activityCode1: '',
  activityName1: '',
  matchRule1: false,
  discount: 1,
  backupsDiscount: 1,
  couponDiscount: 1,
  jointDiscount: 1,
  negotiatedDiscount: 1,
  memberDiscount: 1,
  isVipProjectPrice: false,
  payPrice: 0,
  payamount: 0,
  preferentialAmount: 0,
  actualPayamount: 0,
  PerformanceAmount: 0,
  subsidyAmount: 0,
  usedCouponAmount: 0,
  usedDepositAmount: 0,
  roundAmount: 0,
  dischargeIntegral: 0,
  dischargeIntegralAmount: 0,
  integralAmount: 0,
  integral: 0,
  isVipIntegral: 0,
  qty: 1,
  // The cart sets both.
  lineId: '',
  seq: 0,
  presentFromSeq: 0,
  deliveryTypeId: 2,
  returnReason: '',
  rejQty: 0,
  remark: '',
  availableStock: 0,
  isAttend: false,
  batchNo: '',
  // Texts and marks that goods may lack.
  productCode: '',
  skuCode: '',
  skuName: '',
  brandId: 0,
  brandCode: '',
  brandName: '',
  categoryName: '',
  categoryFullpathName: '',
  taxTypeId: 0,
  img: '',
  isGifProduct: false,
  isServiceCategory: false,
  isSoldout: false,
  npBillNo: '',
  npVipRule: 0,
  npVipDiscount: 1,
  npIsDiscountByZKQ: false,
  exchangeIntegral: 0,
  lotMgt: false,
  uniqueMgt: false,
  isPositivePrice: false,
}

/** Fields of orders, lines and payments that are numbers. Codes aren't among them: 007 would become 7. */
const numbers = new Set([
  ...Object.entries(usual).flatMap(([name, value]) => (typeof value === 'number' ? name : [])),
  ...['skuId', 'productId', 'saleTypeID', 'saleTypeId', 'employeeId', 'packageId', 'packageSeq', 'placedQty'],
  ...['retailPrice', 'memberPrice', 'npPrice', 'refundPayamount', 'swapProductQty'],
  ...['shopID', 'employeeID', 'payTypeId', 'payPlatformId'],
])
/** The same record with its numbers as numbers, because some services write them as texts. */
export function withNumbers<Row extends object>(row: Row): Row {
  const texts = Object.entries(row).filter(
    ([name, value]) => numbers.has(name) && typeof value === 'string' && value && !Number.isNaN(Number(value)),
  )
  return { ...row, ...Object.fromEntries(texts.map(([name, value]) => [name, Number(value)])) }
}

/** Fields of a line that some services spell otherwise than the till does. */
const otherNames: Record<string, string> = {
  skuId: 'skuID',
  employeeId: 'employeeID',
  barCode: 'barcode',
  saleTypeID: 'saleTypeId',
  activiteId: 'activityId',
  activiteTypeId: 'activityTypeId',
  activiteId1: 'activityId1',
  activiteTypeId1: 'activityTypeId1',
}

/**
 * Renames the fields of an order's line to those of the cart, whichever names the service uses. The other names are
 * removed, or each of these fields would be sent twice. Empty fields are left out, so that `usual` fills them.
 */
export function withCartNames<Line extends object>(row: Line): Line {
  const line = Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null))
  for (const [own, other] of Object.entries(otherNames)) {
    if (line[other] && !line[own]) line[own] = line[other]
    delete line[other]
  }
  return withNumbers(line as Line)
}
