import { computed, ref, shallowRef } from 'vue'
import { showError, useRights, useTexts } from '@/api'
import { tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { askSettings } from '../ask'
import { asItems, type ParamItem, type StoredValue } from '../form/items'
import { bodyOf, saveAll, saveParameter, type Save } from '../form/save'
import { useParamForm } from '../form/useParamForm'
import { ownShops, type ShopRow } from './ownShops'

interface ShopConfig {
  shopId: number
  basParaConfigs: StoredValue[] | null
}
interface Answer {
  baseShopConfigs: ShopConfig[] | null
  basParaSettings: { paraId: number; seq: number; paraName: string }[] | null
}

/** One setting in the shops of an organisation: the value of each, and the form for one or several of them. */
export function useShopParams() {
  const t = useTexts('HomePageAPP')
  const { query } = usePage()
  const ouId = query.number('ouId')
  const id = query.number('id')
  const { can } = useRights('quickSettings')
  const isLoaded = ref(false)
  const failed = shallowRef<unknown>()
  const allShops = shallowRef<ShopRow[]>([])
  const configs = shallowRef<Answer>()
  const items = shallowRef<ParamItem[]>([])
  /** The shops by which the list is filtered; all when empty. */
  const picked = shallowRef<ShopRow[]>([])
  const show = ref(false)
  /** The shop of the form; undefined for several. */
  const modalItem = shallowRef<{ shopId: number; shopName: string }>()
  const showBatch = ref(false)
  const form = useParamForm(show, () => modalItem.value?.shopId ?? picked.value)

  const configOf = (shop: number) =>
    configs.value?.baseShopConfigs?.find(({ shopId }) => Number(shopId) === Number(shop))
  const storedIn = (shop: number) => configOf(shop)?.basParaConfigs ?? []
  const shops = computed(() => {
    const paramsById = new Map((configs.value?.basParaSettings ?? []).map((one) => [one.paraId, one]))
    return (picked.value.length ? picked.value : allShops.value).map(({ id: shopId, shopName }) => {
      const values = storedIn(shopId)
        .map((value) => ({ ...value, ...paramsById.get(value.paraId) }))
        .sort((one, other) => (one.seq ?? 0) - (other.seq ?? 0))
      return { shopId, shopName, values }
    })
  })

  const readConfigs = () => askSettings<Answer>('shop/config/query', { ouId, paraSettingsId: id })
  async function load() {
    failed.value = undefined
    try {
      if (!allShops.value.length) allShops.value = await ownShops(ouId)
      const [found, dtl] = await Promise.all([readConfigs(), askSettings<ParamItem[] | null>('dtl/query', { id })])
      configs.value = found
      items.value = dtl ?? []
      isLoaded.value = true
    } catch (error) {
      failed.value = error
      tellFailure(error, t('requestFailed', '接口请求失败'))
    }
  }
  void load().then(() => {
    if (!isLoaded.value) return
    return form.resume((shopIdOrRows) => {
      // The form for several shops was for those that the page listed.
      if (Array.isArray(shopIdOrRows)) picked.value = shopIdOrRows
      return showModal(shops.value.find(({ shopId }) => shopId === shopIdOrRows))
    })
  })

  function showModal(shop?: (typeof shops.value)[number]) {
    modalItem.value = shop
    show.value = true
    return form.open(items.value, shop?.values, {
      names: configs.value?.basParaSettings ?? [],
      modalItem: shop && {
        ...configOf(shop.shopId),
        shopId: shop.shopId,
        shopName: shop.shopName,
        basParaConfigs: shop.values,
      },
      routeData: { ouId, id },
    })
  }

  /** Sends all requests, loads the current values once, and then names the changes that may not have been saved. */
  async function save(saves: Save[]) {
    const failures = await withLoading(t('Saving', '保存中'), async () => {
      const answers = await saveAll(saves)
      await load()
      return answers
    })
    if (failures.length)
      return void dialogs.alert({
        title: t('someNotSaved', '{0} 项没有保存', failures.length),
        content: failures.join('\n'),
      })
    show.value = false
    toast(t('SaveSuccess', '保存成功'))
  }

  /** Colleagues may have changed the values since the page was opened. */
  async function readAgain() {
    try {
      configs.value = await withLoading(t('loading', '加载中'), readConfigs)
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  async function confirmModal() {
    await form.settled()
    if (!form.validate()) return
    const unsavedChanges = form.unsavedChanges()
    if (!unsavedChanges.length)
      return toast(modalItem.value ? t('nothingChanged', '没有修改') : t('fillInFirst', '请先填写要批量设置的内容'))
    if (!modalItem.value) return void (showBatch.value = true)
    const { shopId } = modalItem.value
    if (!(await readAgain())) return
    const changes = await form.over(storedIn(shopId))
    if (!changes) return
    await save(
      changes.flatMap(({ item, values }) =>
        values.map((value) => ({
          name: form.nameOf(item),
          run: () => saveParameter(item.url, item.access, item.method, bodyOf(item, value, { ouId, shopId })),
        })),
      ),
    )
  }

  /**
   * The values that shops would lose by a save, shop by shop: those that they have ticked, and that nobody has ticked now.
   */
  function lossesOf(chosenShops: ShopRow[], changes: ReturnType<typeof form.unsavedChanges>) {
    const newValueKeys = new Set(
      changes.flatMap(({ item, values }) => values.map((value) => `${item.paraId} ${value.paraValue}`)),
    )
    return chosenShops.flatMap(({ id: shopId, shopName }) => {
      const storedItems = asItems(
        changes.map(({ item }) => item),
        storedIn(shopId),
      )
      const lostOptions = storedItems.flatMap(({ paraId, payload }) =>
        payload.list.filter(({ checked, value }) => checked && !newValueKeys.has(`${paraId} ${value}`)),
      )
      return lostOptions.length ? [`${shopName}：${lostOptions.map(({ label }) => label).join('、')}`] : []
    })
  }

  /** One request for each shop, with what was filled in: an empty field would wipe what the shops have. */
  async function applyShopConfirm(chosenShops: ShopRow[]) {
    const changes = form.unsavedChanges()
    const lastItem = changes.at(-1)?.item
    if (!lastItem || !chosenShops.length || !(await readAgain())) return
    const losses = lossesOf(chosenShops, changes)
    const question = t('optionsWillGo', '没有勾选的内容会从这些店铺去掉')
    if (losses.length && !(await dialogs.destroy([question, ...losses].join('\n'), t('saveAnyway', '仍要保存')))) return
    await save(
      chosenShops.map(({ id: shopId, shopName }) => ({
        name: shopName,
        run: () =>
          saveParameter(
            lastItem.batchUrl,
            lastItem.access,
            lastItem.batchMethod,
            changes.flatMap(({ item, values }) => values.map((value) => bodyOf(item, value, { ouId, shopId }))),
          ),
      })),
    )
  }

  return {
    ouId,
    isLoaded,
    failed,
    allShops,
    picked,
    shops,
    items,
    form,
    show,
    modalItem,
    showBatch,
    load,
    showModal,
    confirmModal,
    applyShopConfirm,
    mayEdit: () => can('Update'),
  }
}
