import { computed, ref, watch } from 'vue'
import { dialogs, pageAddress, toast, usePage } from '@/platform'
import { useSkuChoice } from '@/chooseGoods'
import { qtyInCart } from '@/pos/cart'
import { organisationNumber, reportUnconfirmed, useOpenTill, useTillTexts } from '@/pos/counter'
import { addGoods } from '@/pos/goods'
import { member, useWishes } from '@/pos/members'
import { isNextReturned } from '@/pos/returns'
import { cart, chosenBatches, isDelivery, sale, saleTypes } from '@/pos/sale'
import { mayBeShort, type ListedGoods } from '@/pos/stock'

/** The product that was tapped in the browser, on its way into the cart. */
export function useGoodsDetails() {
  const { query, stack, onShow } = usePage()
  const t = useTillTexts()
  const goods = query.json<ListedGoods>('data')
  const choice = useSkuChoice()
  const { sku, said } = choice
  const qty = ref(1)
  const batchNo = ref('')
  const load = () => (goods ? choice.load(goods.productId) : stack.back())
  useOpenTill(load)
  watch(sku, () => (batchNo.value = ''))
  const isThere = computed(() => isDelivery() || (sku.value?.left ?? 1) > 0)
  /**
   * Whether the choice still has to be added. Once the cart has more of these goods than before, they were scanned, and
   * nothing is left to add.
   */
  let needsAdding = false
  let qtyBefore = 0
  const inCart = () => qtyInCart(cart(), ({ skuId }) => skuId === sku.value?.skuId)
  watch([() => sku.value?.skuId, inCart], ([skuId, qtyNow], [skuIdBefore]) => {
    if (skuId !== skuIdBefore) [needsAdding, qtyBefore] = [!!skuId, qtyNow]
    else if (qtyNow > qtyBefore) needsAdding = false
  })
  reportUnconfirmed(() => needsAdding && (isThere.value || isNextReturned() || mayBeShort()))

  function changeQty(newQty: number) {
    const digits = organisationNumber('SD0175') || 2
    if (String(Math.trunc(Math.abs(newQty))).length > digits)
      toast(t('MaximumSalesQuantityPrompt', '销售数量最大为{0}位，请检查后重新录入', digits))
    else qty.value = newQty
  }

  /** A batch may be chosen with the quantity that is taken of it. */
  function openBatch() {
    const { skuId, productId, barcode } = sku.value!
    const mayBeGone = sale.currentSalesType === saleTypes.newSize || isNextReturned()
    void stack.open(
      pageAddress('/pages/mobilePOS/batchCorrelation/singleChoiceBatch', {
        skuId,
        productId,
        barcode,
        batchNo: batchNo.value,
        qty: qty.value,
        isChangeQuantity: 1,
        isIgnoreZero: !mayBeGone,
      }),
    )
  }
  onShow(() =>
    chosenBatches.take(({ batches: [batch] }) => {
      batchNo.value = batch.batchNo
      qty.value = batch.selectQty
    }),
  )

  async function confirm() {
    if (!sku.value) return toast(t('chooseSpecFirst', '请选择规格'))
    if (!qty.value) return toast(t('PleaseSelectPurchaseQuantity', '请选择购买数量'))
    const exchangeableQty = sale.acticitySearchGoods?.exchangeableQuantity
    if (exchangeableQty !== undefined && Number(exchangeableQty) < qty.value)
      return toast(t('InsufficientInterchangeableQuantity', '可换购数量不足'))
    const isIn = await addGoods(
      sku.value,
      { qty: qty.value, productProperty: choice.productProperty.value, batchNo: batchNo.value },
      t,
    )
    if (isIn) await stack.back()
  }

  const { wish } = useWishes(t)
  /** Notes a member's wish for goods that are out of stock: they can't get into the cart to be noted there. */
  async function noteWish() {
    const isMeant = await dialogs.confirm({
      title: t('wishFor', '为 {0} 登记缺货？', member()!.memberName),
      content: `${[goods!.productName, choice.summary.value].filter(Boolean).join(' ')} × ${qty.value}`,
      confirmText: t('shortageRegistration', '缺货登记'),
    })
    if (!isMeant) return
    if (await wish([{ skuId: sku.value!.skuId, qty: qty.value }])) toast(t('wishSaved', '已登记'), { icon: 'success' })
  }

  return {
    t,
    goods,
    choice,
    qty,
    changeQty,
    batchNo,
    openBatch,
    load,
    confirm,
    mayWish: computed(() => !!member() && !isNextReturned() && (sku.value?.left ?? 1) <= 0),
    noteWish,
    isThere,
    said,
    price: computed(() => sku.value?.retailPrice ?? goods?.retailPrice),
    inStock: computed(() => sku.value?.left),
  }
}
