import { computed, shallowRef } from 'vue'
import { call, pictureUrl, rowsFrom, withLists } from '@/api'
import { useLoaded } from '@/components'
import { device, toast, usePage } from '@/platform'
import { useSkuChoice } from '@/chooseGoods'
import { sampleMemory, reportUnconfirmed, useOpenTill, useTillTexts } from '@/pos/counter'
import {
  addPackage,
  handleSpecConfirm,
  unfilledGroup,
  withoutPart,
  totalPrice,
  type OfferedProduct,
  type PackageGroup,
  type PackagePart,
  type ProductPackage,
} from '@/pos/goods'
import { GetConfigClassProductIdAndPic, Inventory_GetPosSoldoutProductInvQty, type ListedGoods } from '@/pos/stock'

/** Fills a package: from each group as many products as it asks for. */
export function usePackage() {
  const { query, stack } = usePage()
  const t = useTillTexts()
  const goods = query.json<ListedGoods>('data')
  const {
    result: pack,
    failure,
    load,
  } = useLoaded(async (): Promise<ProductPackage | undefined> => {
    if (!goods) return void stack.back()
    if (device.isPad) sampleMemory()
    const packageInfo = await call.post<Pick<ProductPackage, 'price' | 'packageUrl' | 'pgroupLst'>>(
      'basicPort',
      'BasPackage/GetForPos',
      { id: goods.productId },
    )
    const groups = rowsFrom(packageInfo.pgroupLst).map((group) => withLists(group, 'productLst'))
    const offeredProducts = groups.flatMap((group) => group.productLst).filter((product) => product.productId)
    const [soldOut, pictures] = await Promise.all([
      Inventory_GetPosSoldoutProductInvQty(offeredProducts),
      // A package sells without its pictures.
      GetConfigClassProductIdAndPic(offeredProducts.map(({ productId }) => productId)).catch(() => []),
    ])
    const { productId: id, productCode: packageCode, productName: packageName } = goods
    return {
      ...packageInfo,
      id,
      packageCode,
      packageName,
      pgroupLst: groups.map((group) => ({
        ...group,
        selectProductLst: [],
        productLst: group.productLst.map((product) => {
          const { isSoldout = false, invQty = 0 } = soldOut.find((row) => row.productId === product.productId) ?? {}
          return {
            ...product,
            qty: 0,
            packagePGroupId: group.id,
            pictureUrl: pictureUrl(
              pictures.find((row) => row.productId === product.productId)?.pictureUrl || product.pictureUrl,
            ),
            isSoldout,
            invQtySoldout: invQty,
          }
        }),
      })),
    }
  }, useOpenTill)
  reportUnconfirmed(() => !!pack.value?.pgroupLst.some(({ selectProductLst }) => selectProductLst.length))
  const change = (pgroupLst: PackageGroup[]) => void (pack.value = { ...pack.value!, pgroupLst })

  /** Which colour and size of a product, for a new choice or for an earlier one. */
  const choice = useSkuChoice()
  const specQuestion = shallowRef<{ product: OfferedProduct; seq?: number }>()
  const isFull = ({ limitQty, selectProductLst }: PackageGroup) => !!limitQty && selectProductLst.length >= limitQty

  async function choose(group: PackageGroup, product: OfferedProduct, seq?: number) {
    if (seq === undefined && isFull(group)) {
      // Where only one product may be chosen, the new one takes its place.
      if (group.limitQty === 1) seq = group.selectProductLst[0].seq
      else return toast(t('groupIsFull', '{0}：最多选 {1} 件', group.pgroupName, group.limitQty))
    }
    specQuestion.value = { product, seq }
    await choice.load(product.productId)
    const { skus, sku, properties } = choice
    if (specQuestion.value && skus.value.length === 1 && sku.value && !properties.value.length) handleConfirm()
  }
  function handleConfirm() {
    const { product, seq } = specQuestion.value!
    const sku = choice.sku.value
    if (!sku) return toast(t('chooseSpecFirst', '请选择规格'))
    const { packagePGroupId, markup = 0, isSoldout } = product
    change(
      handleSpecConfirm(
        pack.value!.pgroupLst,
        { ...sku, packagePGroupId, markup, isSoldout, productProperty: choice.productProperty.value },
        seq,
      ),
    )
    specQuestion.value = undefined
  }

  async function confirm() {
    const open = unfilledGroup(pack.value!.pgroupLst)
    if (open) return toast(t('groupMissesChoice', '{0}：还没有选好', open.pgroupName))
    if (await addPackage(pack.value!, t)) await stack.back()
  }

  return {
    t,
    goods,
    pack,
    failure,
    load,
    choice,
    specQuestion,
    isFull,
    choose,
    handleConfirm,
    confirm,
    remove: (part: PackagePart) => change(withoutPart(pack.value!.pgroupLst, part.seq)),
    price: computed(() => (pack.value ? totalPrice(pack.value) : goods?.retailPrice)),
  }
}
