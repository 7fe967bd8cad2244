import { call, showError, useTexts } from '@/api'
import { withLoading } from '@/platform'
import type { TipsColumn } from '../questions/keys'
import type { Shortage } from './autoAdjust'
import { useBillTexts } from '../texts/billTexts'
import type { LineChanges } from '../lines/line'
import type { AskUser } from './useTips'

export const batchColumns: TipsColumn[] = [
  { label: '条码', language: 'BarCode', prop: 'barcode' },
  { label: '商品编码', language: 'ProductCode', prop: 'productCode' },
  { label: '批次', language: 'batch', prop: 'batchNo' },
  { label: '数量', language: 'Qty', prop: 'qty', isNumber: true },
  { label: '库存数量', language: 'inventoryQuantity', prop: 'invQty', isNumber: true },
  { label: '差异数量', language: 'differenceInvQty', prop: 'differenceQty', isNumber: true },
]

/** Returns the goods that are short: `checkStockSale` for wholesale bills. */
export type StockQuestion = (changes: LineChanges) => Promise<Shortage[]>

interface StockRules {
  /** The bill's own check: an address of the inventory service ("InvMoveInoutManagement/CheckStock"), or a function. */
  url: string | StockQuestion
  body?: (changes: LineChanges) => object
  hasBatch?: boolean
  /** The goods lie in a box already: what an adjustment cuts must come out of it. */
  movesGoods?: boolean
  /** Saves the changes cut to what is there. Without it no adjustment is offered. */
  adjust?: (shortages: Shortage[], changes: LineChanges) => unknown
}

export interface StockOptions {
  hasAutoAdjust?: boolean
  btnTxt?: string
}

/**
 * Checks whether the stock suffices, and asks the user if it doesn't. Returns whether to go on, which is false if the
 * request fails. An adjustment saves the changes itself, so it ends the action that was waiting.
 */
export function useStockCheck(askUser: AskUser, { url, body, hasBatch, movesGoods, adjust }: StockRules) {
  const t = useBillTexts()

  /** What the user must still do after an adjustment, which only changes the document. */
  function leftToUser({ areScans, tags }: LineChanges, isReview: boolean) {
    if (!movesGoods) return isReview ? t('sendOnceAdjusted', '调整后，请再送审。') : ''
    if (isReview) return t('takeOutAndSend', '先取出多出的商品，调整后再送审。')
    return areScans || tags?.length ? t('takeOutRest', '先取出多出的商品，再调整。') : ''
  }

  return async function checkStock(changes: LineChanges, options: StockOptions = {}) {
    let data: Shortage[]
    try {
      data = await withLoading(
        t('CheckInvDifference', '检查库存差异中'),
        async () =>
          (typeof url === 'string'
            ? await call.post<Shortage[]>('inventoryPort', url, body?.(changes))
            : await url(changes)) ?? [],
      )
    } catch (error) {
      showError(error)
      return false
    }
    if (!data.length) return true
    const hasAutoAdjust = !!adjust && options.hasAutoAdjust !== false
    // Only reviews set `btnTxt`.
    const nextStepText = hasAutoAdjust && leftToUser(changes, !!options.btnTxt)
    const answer = await askUser({
      data,
      ...(nextStepText && { tips: `${t('currentInventory', '当前库存不足,请检查以下商品!')}\n${nextStepText}` }),
      btnTxt: t('goToSave', '继续保存'),
      ...(hasBatch && { cols: batchColumns }),
      ...options,
      hasAutoAdjust,
    })
    if (answer?.operateType === 'autoAdjust') await adjust?.((answer.data ?? data) as Shortage[], changes)
    return answer?.operateType === 'continue'
  }
}

interface SaleStock {
  billType: number
  id?: number
  stockOuId: number | ''
  stockId: number | ''
  add?: object[]
  upd?: object[]
  del?: object[]
}

/** The stock check of wholesale bills: returns the goods that are short, for `askUser`. */
export const checkStockSale = ({ billType, id = 0, stockOuId, stockId, add = [], upd = [], del = [] }: SaleStock) =>
  withLoading(
    useTexts('ShopTools')('CheckInvDifference', '检查库存差异中'),
    async () =>
      (await call.post<Shortage[]>('inventoryPort', 'InvDoManagement/CheckStock', {
        id,
        billType,
        stockOuId,
        stockId,
        createProducts: add,
        editProducts: upd,
        delProducts: del,
        isJudgeNegative: false,
      })) ?? [],
  )
