import { ref, shallowRef } from 'vue'
import { call, serviceUrl, showError } from '@/api'
import { useTyped } from '@/changes'
import { askedOnce } from '@/common'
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
  const { query, stack, shown } = usePage()
  const t = useStoreTexts()
  const asked = query.json<MaterialSearch>('data') ?? ({ id: 0, excludeSkuIds: [] } as unknown as MaterialSearch)
  const materials = ref<Material[]>([])
  const excesses = shallowRef<Excess[]>([])
  const classes = shallowRef<PropertyOption[]>([])
  const code = ref('')
  const add = useLineAdder('materialReq', asked.id)
  let standard = ''
  let isSaved = false
  const typed = useTyped({
    about: 'address',
    held: () => (isSaved || !materials.value.length ? undefined : materials.value),
    question: ['materialsNotAdded', '所选物料还没有添加，确定离开吗？'],
    t,
  })
  void typed.resume().then((left) => left && (materials.value = left))

  /** Without the kind of material that the request allows, a search would find nothing, or the wrong materials. */
  const begin = askedOnce(async () => {
    const [values, sorts] = await Promise.all([valuesOf(asked.WlcategoryId), valuesOf(asked.WlattributeId)])
    standard =
      values.find(({ propertyValueName }) => propertyValueName === (asked.materialType === 2 ? '否' : '是'))
        ?.propertyValueCode ?? ''
    classes.value = sorts
  })
  begin().catch(showError)

  const propertyIdGroup = () => [
    { propertyId: asked.WlcategoryId, propertyValueCode: [standard] },
    ...(code.value ? [{ propertyId: asked.WlattributeId, propertyValueCode: [code.value] }] : []),
  ]
  const categories = () => [asked.categoryId]
  /**
   * The materials that a search leaves out. Those printed with motifs can have more than one line, so they may be found
   * again.
   */
  const excluded = (isFinal: (material: Material) => boolean) => [
    ...asked.excludeSkuIds,
    ...materials.value.filter(isFinal).map(({ skuId }) => skuId),
  ]

  async function handleAddGood(rows: Row[]) {
    const found = await priced(rows.map(materialOf), asked)
    materials.value = [...materials.value, ...(await loadLimits(found, asked.shopId, asked.id))]
  }

  let isSearching = false
  async function search(goodName: string) {
    // A class alone is enough to search. A second Enter before the answer would find the same materials again.
    if ((!goodName && !code.value) || isSearching) return
    isSearching = true
    try {
      await withLoading(t('loading', '加载中'), async () => {
        await begin()
        const { items } = await call.post<{ items: Row[] | null }>('basicPort', 'SkuManagement/GetProductDetail', {
          ouId: asked.ouId,
          SearchKey: goodName,
          categoryId: categories(),
          brandId: [],
          Sorting: '',
          SkipCount: 0,
          MaxResultCount: 10,
          status: 1,
          excludeSkuIds: excluded(({ hmglwl }) => hmglwl !== '1'),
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
    if (!(await withLoading(t('loading', '加载中'), begin).then(() => true, showError))) return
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
        ouId: asked.ouId,
        excludeCategoryId: [],
        propertyIdGroup: propertyIdGroup(),
        excludeSkuIds: excluded(() => true),
        searchKey: '',
        status: 1,
        shopId: asked.shopId,
        queryCount: false,
        isContainsImage: false,
        isContainsProperty: true,
        sorting: '',
      },
    })
  }

  /** Applies the chosen motifs to a material, with the quantity of each in other requests. */
  async function takeScreens(material: Material, chosen: ChosenScreen[]) {
    const others = materials.value.filter((other) => other !== material && other.skuId === material.skuId)
    const isTaken = ({ screenId }: ChosenScreen) =>
      others.some((other) => other.screenData.some((screen) => screen.screenId === screenId))
    const screenData = chosen.filter((screen) => !isTaken(screen))
    // Each motif of a material can have one line only.
    if (screenData.length < chosen.length) toast(t('motifsTaken', '已在另一行选择的画面没有加入'))
    const place = materials.value.findIndex((other) => other === material)
    const limited = screenData.length
      ? await loadLimits<Partial<RequestLine> & Pick<RequestLine, 'skuId'>>(
          screenData.map(({ screenId }) => ({ skuId: material.skuId, screenId })),
          asked.shopId,
          asked.id,
        )
      : []
    // The material may have been removed meanwhile.
    if (place < 0) return
    const { applyQty = material.applyQty, newmaxQty = material.newmaxQty } = limited[0] ?? {}
    materials.value[place] = {
      ...material,
      applyQty,
      newmaxQty,
      screenData: screenData.map((screen, index) => ({
        ...screen,
        screenapplyQty: limited[index].screenapplyQty ?? 0,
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
      const there = await withLoading(t('saving', '保存中'), () => linesOnRequest(asked.id))
      const others = there.filter((line) => !lines.some((own) => isSameGoods(own, line)))
      excesses.value = excessesOf([...lines, ...others], t)
    } catch (error) {
      return showError(error)
    }
    if (excesses.value.length) return
    const added = lines.map((line) => newLine(asked, line))
    isSaved = await add(added)
    if (!isSaved) return
    toast(t('SaveSuccess', '保存成功'))
    changedRequest.set({ id: asked.id, lines: added })
    if (shown.value) await stack.back()
  }

  return {
    t,
    asked,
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
