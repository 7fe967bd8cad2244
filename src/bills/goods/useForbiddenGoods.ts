import { call, showError } from '@/api'
import { withLoading } from '@/platform'
import type { TipsQuestion, TipsColumn } from '../questions/keys'
import type { Bill, BillHeader } from '../bill/kind'
import type { AskUser } from './useTips'

interface Rules {
  /** Names the kind of bill in the back end's checks. */
  billType: number
  cols: TipsColumn[]
}

/**
 * Asks whether goods of a bill must stay where they are, and shows them. Returns whether the bill may go on, which it
 * also may when the check fails: the back end checks again itself.
 */
export function useForbiddenGoods<H extends BillHeader>(bill: Bill<H>, askUser: AskUser, { billType, cols }: Rules) {
  const { t } = bill

  async function mayGoOut(method: string, title: string, tips: string) {
    let data: TipsQuestion['data']
    try {
      const question = { id: bill.id, terminalType: bill.scope.isStore ? 1 : 0, billType, isError: false }
      data =
        (await withLoading(t('loading', '加载中'), () =>
          call.post('inventoryPort', `PublicManagement/${method}`, question),
        )) ?? []
    } catch (error) {
      showError(error)
      return true
    }
    if (!data.length) return true
    await askUser({ title, tips, data, hasConfirm: false, hasAutoAdjust: false, cols })
    return false
  }

  return {
    checkSafetyInv: () =>
      mayGoOut(
        'SafetyInvCheck',
        t('QuantityControlReminder', '数量管控提醒'),
        t('ForbidSend2', '以下商品数量被管控，不允许送审'),
      ),
    checkProhibitProduct: () =>
      mayGoOut(
        'ProhibitProdictCheck',
        t('ProhibitedProductsReminder', '禁售商品提醒'),
        t('ForbidSend1', '以下商品是禁售商品，不允许送审'),
      ),
  }
}
