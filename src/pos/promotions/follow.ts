import { watch } from 'vue'
import { state } from '@/store'
import { jointGiftOpen } from './jointGifts'
import { salesPromotionCalculation } from './repricing'
import { followWholeOrder } from './wholeOrder'

/** Keeps the promotions right for as long as a till is open, whoever changes the cart. */
export function followPromotions(onError: (error: unknown) => void) {
  const stops = [
    watch([() => state.commodityCollectionData, () => state.memberDetail, () => state.currentSalesType], () => void salesPromotionCalculation().catch(onError), { immediate: true }),
    followWholeOrder(),
    // They hang on shop and member alone.
    watch(() => state.memberDetail, () => void jointGiftOpen().catch(() => {}), { immediate: true }),
  ]
  return () => stops.forEach((stop) => stop())
}
