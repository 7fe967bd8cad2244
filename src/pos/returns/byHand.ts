import { computed } from 'vue'
import { sale } from '../sale/state'
import { isByHand } from '../sale/sale'

/** Whether the next piece comes back, or is taken instead. It belongs to the sale, and so outlives a reload with it. */
export const takesGoodsBack = computed({
  get: () => !sale.takesGoodsInstead,
  set: (isBack) => void (sale.takesGoodsInstead = !isBack),
})

export const comesBack = () => isByHand() && takesGoodsBack.value
