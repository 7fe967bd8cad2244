import type { Parameters, Translate, Text } from '@/api'
import type { Bill } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import type { TipsQuestion, TipsColumn } from '@/bills/questions'
import type { Excess } from './kind'

const barCode: TipsColumn = { label: '条码', language: 'BarCode', prop: 'barCode' }
const arrivalColumns: TipsColumn[] = [
  barCode,
  { label: '到货数量', language: 'arrivalQty', prop: 'arrivalQty', isNumber: true },
  { label: '可到货数量（含超量）', language: 'SurplusQtyAll', prop: 'availableQty', isNumber: true },
]
const stockInColumns: TipsColumn[] = [
  barCode,
  { label: '商品编码', language: 'ProductCode', prop: 'productCode' },
  { label: '入库数量', language: 'inQtyInv', prop: 'inQty', isNumber: true },
  { label: '可入库数量', language: 'CanBeStockedIn', prop: 'okInQty', isNumber: true },
  { label: '差异数量', language: 'differenceInvQty', prop: 'difference', isNumber: true },
]

/** Adds the names of the goods: nobody knows them by their barcodes. */
export const withNames = (rows: Excess, lines: BillLine[]): Excess =>
  rows.map((row) => {
    const { productName, specValueName } = lines.find((line) => line.barcode === row.barCode) ?? {}
    return { productName, specValueName, ...row }
  })

const stockOutColumns: TipsColumn[] = [
  barCode,
  { label: '商品编码', language: 'ProductCode', prop: 'productCode' },
  { label: '出库数量', language: 'invOutQty', prop: 'outQty', isNumber: true },
  { label: '可出库数量', language: 'canDeliveryQty1', prop: 'okOutQty', isNumber: true },
  { label: '差异数量', language: 'differenceInvQty', prop: 'difference', isNumber: true },
]

/** The messages for too many pieces, by the field that only their rows have. */
const excesses: [field: string, tips: Text, cols: TipsColumn[]][] = [
  ['okOutQty', ['InputTips294', '以下条码出库数量大于可出库数量，请检查！'], stockOutColumns],
  ['okInQty', ['in_quantity_greater_than_available', '入库数量大于可入库数量,请检查以下商品!'], stockInColumns],
  ['availableQty', ['arrivalBeyondOrder', '到货数量大于可到货数量，请检查以下商品！'], arrivalColumns],
]

/** More pieces than the source allows: the user can only correct them. */
export function excessTips(t: Translate, data: Excess): TipsQuestion {
  const [, tips, cols] = excesses.find(([field]) => field in data[0]) ?? excesses[1]
  return {
    title: t('QuantityDifferencePrompt', '数量差异提示'),
    tips: t(...tips),
    data,
    cols,
    hasConfirm: false,
    leave: t('close', '关闭'),
  }
}

/** More pieces than lie in the warehouse. Some chains let them go all the same (`KC0004`), and some count what is reserved too (`CG0008`). */
export function stockTips(t: Translate, data: Excess, { KC0004, CG0008 }: Parameters): TipsQuestion {
  const mayGo = Number(KC0004) === 1
  const [language, label] = Number(CG0008) === 1 ? ['nowQty', '实际库存'] : ['availableStock', '可用库存']
  return {
    title: t('QuantityDifferencePrompt', '数量差异提示'),
    data,
    hasConfirm: mayGo,
    btnTxt: t('continue', '继续'),
    leave: mayGo ? t('Cancel', '取消') : t('close', '关闭'),
    tips:
      t('ReturnOutQtyValid', '以下条码退货出库数量>可用库存') +
      (mayGo ? t('isGoOnReturnOut', '，是否继续退货出库?') : t('DontReturnOut', '，不允许退货出库!')),
    cols:
      'returnQty' in data[0]
        ? [
            barCode,
            { label: '退货数量', language: 'qtyReturned', prop: 'returnQty', isNumber: true },
            { label, language, prop: 'availableQty', isNumber: true },
          ]
        : [
            barCode,
            { label: '数量', language: 'Qty', prop: 'qty', isNumber: true },
            { label: '库存数量', language: 'inventoryQuantity', prop: 'invQty', isNumber: true },
          ],
  }
}

/** Goods without a price, or bought for what they are sold for: the user knows whether it is meant. */
export function priceTips(t: Translate, data: Excess, priceOrMask: Bill['priceOrMask']): TipsQuestion {
  const maskPrices = (row: Excess[0]) => ({
    ...row,
    retailPrice: priceOrMask('RetailPrice', row.retailPrice),
    orgTaxSettlementPrice: priceOrMask('SettlementPrice', row.orgTaxSettlementPrice),
  })
  return {
    title: t('priceCheck', '价格提示'),
    tips: t('InputTips310', '以下条码结算价为0或等于零售价，是否继续送审？'),
    data: data.map(maskPrices),
    hasConfirm: true,
    btnTxt: t('goToSendCheck', '继续送审'),
    leave: t('Cancel', '取消'),
    cols: [
      barCode,
      { label: '零售价', language: 'RetailPrice', prop: 'retailPrice', isNumber: true },
      { label: '结算价', language: 'settlementPrice', prop: 'orgTaxSettlementPrice', isNumber: true },
    ],
  }
}
