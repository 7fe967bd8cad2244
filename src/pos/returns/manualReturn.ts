import { computed } from 'vue'
import { sale } from '../sale/state'
import { isManualReturn } from '../sale/sale'

/** Whether the next piece is returned, or taken in exchange. Stored with the sale, so it survives a reload. */
export const takesGoodsBack = computed({
  get: () => !sale.takesGoodsInstead,
  set: (isBack) => void (sale.takesGoodsInstead = !isBack),
})

export const isNextReturned = () => isManualReturn() && takesGoodsBack.value
