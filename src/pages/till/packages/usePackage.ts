import { computed, shallowRef } from 'vue'
import { call, pictureUrl, rowsFrom, withLists } from '@/api'
import { useAsked } from '@/components'
import { device, toast, usePage } from '@/platform'
import { useSkuChoice } from '@/chooseGoods'
import { sampleMemory, tellChosen, useOpenTill, useTillTexts } from '@/pos/counter'
import {
  addPackage,
  handleSpecConfirm,
  openGroup,
  takeBack,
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
  const asked = query.json<ListedGoods>('data')
  const {
    found: pack,
    failed,
    load,
  } = useAsked(async (): Promise<ProductPackage | undefined> => {
    if (!asked) return void stack.back()
    if (device.isPad) sampleMemory()
    const found = await call.post<Pick<ProductPackage, 'price' | 'packageUrl' | 'pgroupLst'>>(
      'basicPort',
      'BasPackage/GetForPos',
      { id: asked.productId },
    )
    const groups = rowsFrom(found.pgroupLst).map((group) => withLists(group, 'productLst'))
    const offered = groups.flatMap((group) => group.productLst).filter((product) => product.productId)
    const [soldOut, pictures] = await Promise.all([
      Inventory_GetPosSoldoutProductInvQty(offered),
      // A package sells without its pictures.
      GetConfigClassProductIdAndPic(offered.map(({ productId }) => productId)).catch(() => []),
    ])
    const { productId: id, productCode: packageCode, productName: packageName } = asked
    return {
      ...found,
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
  tellChosen(() => !!pack.value?.pgroupLst.some(({ selectProductLst }) => selectProductLst.length))
  const change = (pgroupLst: PackageGroup[]) => void (pack.value = { ...pack.value!, pgroupLst })

  /** Which colour and size of a product, for a new choice or for an earlier one. */
  const choice = useSkuChoice()
  const asking = shallowRef<{ product: OfferedProduct; seq?: number }>()
  const isFull = ({ limitQty, selectProductLst }: PackageGroup) => !!limitQty && selectProductLst.length >= limitQty

  async function choose(group: PackageGroup, product: OfferedProduct, seq?: number) {
    if (seq === undefined && isFull(group)) {
      // Where only one product may be chosen, the new one takes its place.
      if (group.limitQty === 1) seq = group.selectProductLst[0].seq
      else return toast(t('groupIsFull', '{0}：最多选 {1} 件', group.pgroupName, group.limitQty))
    }
    asking.value = { product, seq }
    await choice.load(product.productId)
    const { skus, sku, properties } = choice
    if (asking.value && skus.value.length === 1 && sku.value && !properties.value.length) handleConfirm()
  }
  function handleConfirm() {
    const { product, seq } = asking.value!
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
    asking.value = undefined
  }

  async function confirm() {
    const open = openGroup(pack.value!.pgroupLst)
    if (open) return toast(t('groupMissesChoice', '{0}：还没有选好', open.pgroupName))
    if (await addPackage(pack.value!, t)) await stack.back()
  }

  return {
    t,
    asked,
    pack,
    failed,
    load,
    choice,
    asking,
    isFull,
    choose,
    handleConfirm,
    confirm,
    remove: (part: PackagePart) => change(takeBack(pack.value!.pgroupLst, part.seq)),
    price: computed(() => (pack.value ? totalPrice(pack.value) : asked?.retailPrice)),
  }
}
