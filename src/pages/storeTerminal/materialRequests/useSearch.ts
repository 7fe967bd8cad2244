import { ref, shallowRef } from 'vue'
import { call, serviceUrl, showError } from '@/api'
import { useTyped } from '@/changes'
import { loadOnce } from '@/common'
import { toast, usePage, withLoading } from '@/platform'
import { usePicks } from '@/select'
import {
  changedRequest,
  excessesOf,
  isSameGoods,
  loadLimits,
  useLineAdder,
  useStoreTexts,
  valuesOf,
  type Excess,
  type PropertyOption,
  type RequestLine,
} from '@/storeTerminal'
import {
  linesOf,
  linesOnRequest,
  materialOf,
  newLine,
  priced,
  type ChosenScreen,
  type Material,
  type MaterialSearch,
} from './search'

type Row = Material

/** Finds materials and adds them to a request. The user's choice is kept until the materials are added. */
export function useSearch() {
  const { query, stack, isShown } = usePage()
  const t = useStoreTexts()
  const searchValues = query.json<MaterialSearch>('data') ?? ({ id: 0, excludeSkuIds: [] } as unknown as MaterialSearch)
  const materials = ref<Material[]>([])
  const excesses = shallowRef<Excess[]>([])
  const classes = shallowRef<PropertyOption[]>([])
  const code = ref('')
  const add = useLineAdder('materialReq', searchValues.id)
  let standardCode = ''
  let isSaved = false
  const typed = useTyped({
    about: 'address',
    held: () => (isSaved || !materials.value.length ? undefined : materials.value),
    question: ['materialsNotAdded', '所选物料还没有添加，确定离开吗？'],
    t,
  })
  void typed.resume().then((entries) => entries && (materials.value = entries))

  /** Without the kind of material that the request allows, a search would find nothing, or the wrong materials. */
  const loadPropertyValues = loadOnce(async () => {
    const [values, sorts] = await Promise.all([
      valuesOf(searchValues.WlcategoryId),
      valuesOf(searchValues.WlattributeId),
    ])
    standardCode =
      values.find(({ propertyValueName }) => propertyValueName === (searchValues.materialType === 2 ? '否' : '是'))
        ?.propertyValueCode ?? ''
    classes.value = sorts
  })
  loadPropertyValues().catch(showError)

  const propertyIdGroup = () => [
    { propertyId: searchValues.WlcategoryId, propertyValueCode: [standardCode] },
    ...(code.value ? [{ propertyId: searchValues.WlattributeId, propertyValueCode: [code.value] }] : []),
  ]
  const categories = () => [searchValues.categoryId]
  /**
   * The materials that a search leaves out. Those printed with motifs can have more than one line, so they may be found
   * again.
   */
  const excludedSkuIds = (isFinal: (material: Material) => boolean) => [
    ...searchValues.excludeSkuIds,
    ...materials.value.filter(isFinal).map(({ skuId }) => skuId),
  ]

  async function handleAddGood(rows: Row[]) {
    const found = await priced(rows.map(materialOf), searchValues)
    materials.value = [...materials.value, ...(await loadLimits(found, searchValues.shopId, searchValues.id))]
  }

  let isSearching = false
  async function search(goodName: string) {
    // A class alone is enough to search. A second Enter before the answer would find the same materials again.
    if ((!goodName && !code.value) || isSearching) return
    isSearching = true
    try {
      await withLoading(t('loading', '加载中'), async () => {
        await loadPropertyValues()
        const { items } = await call.post<{ items: Row[] | null }>('basicPort', 'SkuManagement/GetProductDetail', {
          ouId: searchValues.ouId,
          SearchKey: goodName,
          categoryId: categories(),
          brandId: [],
          Sorting: '',
          SkipCount: 0,
          MaxResultCount: 10,
          status: 1,
          excludeSkuIds: excludedSkuIds(({ hmglwl }) => hmglwl !== '1'),
          queryCount: false,
          isContainsProperty: true,
          propertyIdGroup: propertyIdGroup(),
        })
        if (items?.length) await handleAddGood(items)
        else toast(t('noSuchMaterial', '没有找到可申请的物料'))
      })
    } catch (error) {
      showError(error)
    }
    isSearching = false
  }

  const { pick } = usePicks({ goods: (rows) => handleAddGood(rows as unknown as Row[]) })
  async function chooseGoods() {
    if (!(await withLoading(t('loading', '加载中'), loadPropertyValues).then(() => true, showError))) return
    await pick({
      key: 'goods',
      title: t('goods', '选商品'),
      type: 'post',
      url: serviceUrl('basicPort', 'ShopMat/QueryMatProduct'),
      queryKey: 'searchKey',
      leftProp: 'productCode',
      rightProp: 'productName',
      multiple: true,
      params: {
        categoryId: categories(),
        ouId: searchValues.ouId,
        excludeCategoryId: [],
        propertyIdGroup: propertyIdGroup(),
        excludeSkuIds: excludedSkuIds(() => true),
        searchKey: '',
        status: 1,
        shopId: searchValues.shopId,
        queryCount: false,
        isContainsImage: false,
        isContainsProperty: true,
        sorting: '',
      },
    })
  }

  /** Applies the chosen motifs to a material, with the quantity of each in other requests. */
  async function takeScreens(material: Material, chosenScreens: ChosenScreen[]) {
    const others = materials.value.filter((other) => other !== material && other.skuId === material.skuId)
    const isTaken = ({ screenId }: ChosenScreen) =>
      others.some((other) => other.screenData.some((screen) => screen.screenId === screenId))
    const screenData = chosenScreens.filter((screen) => !isTaken(screen))
    // Each motif of a material can have one line only.
    if (screenData.length < chosenScreens.length) toast(t('motifsTaken', '已在另一行选择的画面没有加入'))
    const place = materials.value.findIndex((other) => other === material)
    const screenLimits = screenData.length
      ? await loadLimits<Partial<RequestLine> & Pick<RequestLine, 'skuId'>>(
          screenData.map(({ screenId }) => ({ skuId: material.skuId, screenId })),
          searchValues.shopId,
          searchValues.id,
        )
      : []
    // The material may have been removed meanwhile.
    if (place < 0) return
    const { applyQty = material.applyQty, newmaxQty = material.newmaxQty } = screenLimits[0] ?? {}
    materials.value[place] = {
      ...material,
      applyQty,
      newmaxQty,
      screenData: screenData.map((screen, index) => ({
        ...screen,
        screenapplyQty: screenLimits[index].screenapplyQty ?? 0,
      })),
    }
  }

  async function handlesave() {
    const lines = linesOf(materials.value)
    if (!lines.length) return toast(t('PleaseAddProduct', '请添加明细'))
    if (lines.some(({ reqQty }) => !Number(reqQty))) return toast(t('Application_number_required', '申请数量必填'))
    try {
      // The lines that the request already has count towards the limits, too. Lines that an earlier attempt has added
      // count only once.
      const existingLines = await withLoading(t('saving', '保存中'), () => linesOnRequest(searchValues.id))
      const others = existingLines.filter((line) => !lines.some((own) => isSameGoods(own, line)))
      excesses.value = excessesOf([...lines, ...others], t)
    } catch (error) {
      return showError(error)
    }
    if (excesses.value.length) return
    const newLines = lines.map((line) => newLine(searchValues, line))
    isSaved = await add(newLines)
    if (!isSaved) return
    toast(t('SaveSuccess', '保存成功'))
    changedRequest.set({ id: searchValues.id, lines: newLines })
    if (isShown.value) await stack.back()
  }

  return {
    t,
    searchValues,
    materials,
    excesses,
    classes,
    code,
    search,
    chooseGoods,
    takeScreens,
    handlesave,
    remove: (material: Material) => void (materials.value = materials.value.filter((other) => other !== material)),
  }
}
