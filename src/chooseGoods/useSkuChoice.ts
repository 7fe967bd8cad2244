import { computed, ref, shallowRef } from 'vue'
import { call, rowsFrom } from '@/api'
import { tellFailure } from '@/components'
import { till } from '@/pos/sale'
import {
  chosenNames,
  GetPosPropertySource,
  Inventory_GetClearOutInventory,
  Inventory_GetGeneralInventory,
  piecesLeftOf,
  type PosProperty,
  type ProductSku,
} from '@/pos/stock'
import { begun, choose, chosenSku, specGroups, type Choice } from './skuChoice'

async function skusOf(productId: number): Promise<ProductSku[]> {
  const { ouId, stockId } = till()
  const items = rowsFrom<ProductSku>(
    await call.post('basicPort', 'SkuManagement/GetProductDetail', {
      productId,
      andOuIdList: [ouId],
      stockId,
      Status: 1,
      IsContainsSpecValueDtl: true,
      QueryCount: false,
      SkipCount: 0,
      MaxResultCount: 999,
    }),
  )
  const ids = items.map(({ skuId }) => skuId)
  const [rows, soldOut] = await Promise.all([Inventory_GetGeneralInventory(ids), Inventory_GetClearOutInventory(items)])
  return items.map((sku, index) => {
    const declared = soldOut[index]
    return {
      ...sku,
      isSoldout: !!declared?.isSoldout,
      left: declared?.isSoldout ? declared.invQty : piecesLeftOf(rows, sku),
    }
  })
}

type Found = [skus: ProductSku[], properties: PosProperty[]]
const findInShop = (productId: number): Promise<Found> =>
  Promise.all([skusOf(productId), GetPosPropertySource({ productId })])

/** The choice of a product's colour, size and options. `find` returns the SKUs to choose from, if not those that the shop sells. */
export function useSkuChoice(find = findInShop) {
  const skus = shallowRef<ProductSku[]>([])
  const properties = shallowRef<PosProperty[]>([])
  const choice = ref<Choice>({})
  /** Names of chosen property values, by the property's code. */
  const chosenProperties = ref<Record<string, string>>({})
  const isReady = ref(false)
  const failed = shallowRef<unknown>()

  let latestRequestNo = 0
  async function load(productId: number) {
    const requestNo = ++latestRequestNo
    isReady.value = false
    failed.value = undefined
    // The last product's SKUs must not be taken for those of this one.
    skus.value = []
    properties.value = []
    try {
      const [foundSkus, foundProperties] = await find(productId)
      // Another product was tapped meanwhile.
      if (requestNo !== latestRequestNo) return
      skus.value = foundSkus
      properties.value = foundProperties
      choice.value = begun(foundSkus)
      chosenProperties.value = {}
      isReady.value = true
    } catch (error) {
      if (requestNo !== latestRequestNo) return
      failed.value = error
      tellFailure(error)
    }
  }

  const sku = computed(() => chosenSku(skus.value, choice.value))
  const groups = computed(() => specGroups(skus.value, choice.value))
  return {
    isReady,
    failed,
    load,
    skus,
    sku,
    groups,
    properties,
    said: chosenProperties,
    selectSpec: (code: string, value: string) => void (choice.value = choose(skus.value, choice.value, code, value)),
    selectProperty: (code: string, name: string) =>
      void (chosenProperties.value = { ...chosenProperties.value, [code]: name }),
    /** The fields for the line in the cart. */
    productProperty: computed(() => chosenNames(properties.value, chosenProperties.value).join(',')),
    /** The chosen values as a text. */
    summary: computed(() =>
      [
        ...groups.value.flatMap(({ values }) => values.filter(({ isSelect }) => isSelect).map(({ name }) => name)),
        ...chosenNames(properties.value, chosenProperties.value),
      ].join('、'),
    ),
  }
}
export type SkuChoice = ReturnType<typeof useSkuChoice>
