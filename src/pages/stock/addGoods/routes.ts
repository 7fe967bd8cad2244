import { definePages } from '@/platform'

const load = () => import('./AddDtlPage.vue')
const style = { navigationBarTitleText: '选择商品' }

/** Purchase bills open this page by an address of their own. */
export default [
  ...definePages('pages/inv/addDtl', { addDtl: { load, style } }),
  ...definePages('components/supplyChain/selectGoods', { selectGoods: { load, style } }),
]
