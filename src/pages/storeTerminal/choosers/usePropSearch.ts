import { ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { useTyped } from '@/changes'
import { toast, usePage, withLoading } from '@/platform'
import {
  changedRequest,
  findProps,
  newProp,
  priceProps,
  useLineAdder,
  useStoreTexts,
  valuesOf,
  withQty,
  type PropertyOption,
  type PropLine,
  type PropSearch,
} from '@/storeTerminal'

/**
 * Finds props for a request, with the customer's prices, and adds them. The user's choice is kept until the props are
 * added.
 */
export function usePropSearch() {
  const { query, stack, isShown } = usePage()
  const t = useStoreTexts()
  const searchValues = query.json<PropSearch>('data') ?? ({ id: 0, excludeSkuIds: [] } as unknown as PropSearch)
  const lines = ref<PropLine[]>([])
  /** The props whose prices aren't loaded yet. */
  const unpricedSkuIds = new Set<number>()
  const classes = shallowRef<PropertyOption[]>([])
  const code = ref('')
  const addLines = useLineAdder('stPropApplicationForm', searchValues.id)
  let isSaved = false
  const typed = useTyped({
    about: 'address',
    held: () => (isSaved || !lines.value.length ? undefined : lines.value),
    question: ['propsNotAdded', '所选道具还没有添加，确定离开吗？'],
    t,
  })
  void typed.resume().then((storedLines = []) => {
    lines.value.push(...storedLines)
    for (const { skuId } of storedLines) unpricedSkuIds.add(skuId)
  })

  valuesOf(searchValues.DJcategoryId)
    .then((values) => (classes.value = values))
    .catch(showError)

  /** Missing prices are requested again, so that props are never saved with a price of 0 by mistake. */
  async function loadPrices() {
    const unpricedLines = lines.value.filter(({ skuId }) => unpricedSkuIds.has(skuId))
    if (!unpricedLines.length) return
    const pricedLines = await priceProps(unpricedLines, searchValues)
    lines.value = lines.value.map((line) => {
      const pricedLine = pricedLines.find(({ skuId }) => skuId === line.skuId)
      return pricedLine ? withQty({ ...line, payPrice: pricedLine.payPrice }, line.reqQty) : line
    })
    for (const { skuId } of pricedLines) unpricedSkuIds.delete(skuId)
  }

  let isSearching = false

  return {
    t,
    lines,
    classes,
    code,
    remove: (line: PropLine) => void (lines.value = lines.value.filter((other) => other !== line)),

    async search(goodName: string) {
      // A class alone is enough to search. A second Enter before the answer would find the same props again.
      if ((!goodName && !code.value) || isSearching) return
      isSearching = true
      try {
        await withLoading(t('loading', '加载中'), async () => {
          const excluded = [...searchValues.excludeSkuIds, ...lines.value.map(({ skuId }) => skuId)]
          const found = await findProps(searchValues, goodName, excluded, [
            {
              propertyId: searchValues.DJcategoryId,
              propertyValueCode: code.value ? [searchValues.DJcategoryCode, code.value] : [],
            },
          ])
          if (!found.length) return toast(t('noSuchProp', '没有找到可申请的道具'))
          const added = found.map((row) => newProp(row, searchValues.id))
          for (const { skuId } of added) unpricedSkuIds.add(skuId)
          lines.value = [...lines.value, ...added]
          await loadPrices()
        })
      } catch (error) {
        showError(error)
      }
      isSearching = false
    },

    async handlesave() {
      if (lines.value.some(({ reqQty }) => !Number(reqQty)))
        return toast(t('Application_number_required', '申请数量必填'))
      try {
        await withLoading(t('saving', '保存中'), loadPrices)
      } catch (error) {
        return showError(error)
      }
      isSaved = await addLines(lines.value)
      if (!isSaved) return
      toast(t('SaveSuccess', '保存成功'))
      changedRequest.set({ id: searchValues.id, lines: lines.value })
      if (isShown.value) await stack.back()
    },
  }
}
