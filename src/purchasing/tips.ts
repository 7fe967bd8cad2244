import type { Translate } from '@/api'
import type { StockStorageSetting, TipsColumn } from '@/bills'
import type { Excess } from './kind'

const barCode: TipsColumn = { label: '条码', language: 'BarCode', prop: 'barCode' }
const arrived: TipsColumn[] = [
  barCode,
  { label: '到货数量', language: 'arrivalQty', prop: 'arrivalQty', isNumber: true },
  { label: '可到货数量（含超量）', language: 'SurplusQtyAll', prop: 'availableQty', isNumber: true },
]
const stocked: TipsColumn[] = [
  barCode,
  { label: '商品编码', language: 'ProductCode', prop: 'productCode' },
  { label: '入库数量', language: 'inQtyInv', prop: 'inQty', isNumber: true },
  { label: '可入库数量', language: 'CanBeStockedIn', prop: 'okInQty', isNumber: true },
  { label: '差异数量', language: 'differenceInvQty', prop: 'difference', isNumber: true },
]

/** More pieces than the source allows: the user can only correct them. */
export const excessTips = (t: Translate, data: Excess): StockStorageSetting => ({
  title: t('QuantityDifferencePrompt', '数量差异提示'), data, hasConfirm: false,
  ...('availableQty' in data[0] && !('okInQty' in data[0])
    ? { tips: t('arrivalBeyondOrder', '到货数量大于可到货数量，请检查以下商品！'), cols: arrived }
    : { tips: t('in_quantity_greater_than_available', '入库数量大于可入库数量,请检查以下商品!'), cols: stocked }),
})

/** Goods without a price, or bought for what they are sold for: the user knows whether it is meant. */
export function priceTips(t: Translate, data: Excess, can: (right: string) => boolean): StockStorageSetting {
  const hide = (row: Excess[0]) => ({
    ...row, ...(!can('RetailPrice') && { retailPrice: '***' }), ...(!can('SettlementPrice') && { orgTaxSettlementPrice: '***' }),
  })
  return {
    title: t('priceCheck', '价格提示'), tips: t('InputTips310', '以下条码结算价为0或等于零售价，是否继续送审？'), data: data.map(hide), hasConfirm: true,
    btnTxt: t('goToSendCheck', '继续送审'),
    cols: [
      barCode,
      { label: '零售价', language: 'RetailPrice', prop: 'retailPrice', isNumber: true },
      { label: '结算价', language: 'settlementPrice', prop: 'orgTaxSettlementPrice', isNumber: true },
    ],
  }
}
