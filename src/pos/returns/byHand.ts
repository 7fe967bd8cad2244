import { ref, watch } from 'vue'
import { state } from '@/store'
import { saleTypes } from '../sale/sale'

/** Whether the next piece comes back, or is taken instead. */
export const takesGoodsBack = ref(true)
watch(() => state.currentSalesType, () => void (takesGoodsBack.value = true))

/** Goods come back without the order that they were sold with. */
const isByHand = () => saleTypes.returns.includes(state.currentSalesType) && !state.returnGoodsDatas
export const comesBack = () => isByHand() && takesGoodsBack.value
