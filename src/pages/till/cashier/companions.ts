import type { Translate } from '@/api'
import { followFoodOrders } from '@/foodOrders'
import { toast } from '@/platform'
import { followQuestions } from '@/pos/counter'
import { DeletePendingPosCacheOrder, fetchQuestCacheOrderCount, followHeldOrders, followPapers } from '@/pos/orders'
import { followCustomerDisplay, openCustomerDisplay, type Companion } from '@/pos/shift'
import { recoverPapers } from '@/print'
import { openQuestions } from './openQuestions'

/** The work that an open till does beside its sale. */
export const companions = (t: Translate): Companion[] => [
  { name: ['unprintedPapers', '未打印的单据'], start: recoverPapers },
  { name: ['receiptPrinting', '小票打印'], start: followPapers },
  { start: () => followQuestions(openQuestions) },
  // Old orders that nobody came back for are deleted first, so that they aren't counted.
  { name: ['ordersOnHold', '挂单'], start: () => DeletePendingPosCacheOrder().finally(fetchQuestCacheOrderCount) },
  { start: followHeldOrders },
  { name: ['guestOrders', '点餐订单'], start: followFoodOrders },
  {
    name: ['customerScreen', '客显屏'],
    start: () => followCustomerDisplay(() => toast(t('displayClosed', '客显屏已关闭，可点“···”重新打开'))),
  },
  { name: ['customerScreen', '客显屏'], start: openCustomerDisplay },
]
