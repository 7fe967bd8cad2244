import { ref, watch } from 'vue'
import { sale } from '../sale/state'
import { salesWith } from '../sale/sale'

/** Whether the next piece comes back, or is taken instead. */
export const takesGoodsBack = ref(true)
watch(
  () => sale.currentSalesType,
  () => void (takesGoodsBack.value = true),
)

/** Goods come back without the order that they were sold with. */
const isByHand = () => salesWith.returnedGoods.includes(sale.currentSalesType) && !sale.returnGoodsDatas
export const comesBack = () => isByHand() && takesGoodsBack.value
