import { computed, reactive, ref } from 'vue'
import { call, showError, rowsFrom } from '@/api'
import { loadDevice, updateRecordUser } from '@/backRoom'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
import { patch } from '@/common'
import { useLoaded } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { ouRequest, stockRequest, usePicks, type SelectRequest } from '@/select'
import { kept } from '@/store'
import { setreartypeName } from './kept'
import { types } from './types'

interface Organisation {
  id: number
  ouName: string
}

/** The registration names its organisation by number only. */
async function ouNameOf(ouId: number) {
  if (ouId === kept.ouId.get()) return kept.ouName.get() ?? ''
  const query = { OuType: 2, SearchKey: '', FilterStatus: false, SkipCount: 0, MaxResultCount: 9999 }
  const all = rowsFrom<Organisation>(await call.get('basicPort', 'OuManagement/GetOusByTypePage', query))
  return all.find(({ id }) => id === ouId)?.ouName ?? ''
}

/** This device's organisation, warehouse and type. */
export function useSettings() {
  const page = usePage()
  const t = useBillTexts()
  const params = reactive({ ouId: '' as number | '', ouName: '', stockId: '' as number | '', stockName: '', typeId: 0 })
  /** The warehouse as the back end knows it. A change of organisation changes it, too. */
  const savedStockId = ref(params.stockId)
  const typed = useTyped({
    about: 'address',
    held: () => (params.stockId === savedStockId.value ? undefined : { ...params }),
    t,
  })
  const typeName = computed(() => {
    const type = types.find(({ typeId }) => typeId === params.typeId)
    return type ? t(...type.typeName) : ''
  })

  const {
    result: isThere,
    failure,
    load,
  } = useLoaded(async () => {
    const { ouId, stockId, stockName, typeId } = await loadDevice()
    patch(params, { ouId, ouName: await ouNameOf(ouId), stockId, stockName, typeId })
    savedStockId.value = stockId
    patch(params, await typed.resume())
    return true
  })

  const { pick } = usePicks({
    stock: ([{ id, stockName }]) => Object.assign(params, { stockId: id, stockName }),
    outOu: ([{ id, ouName }]) =>
      id !== params.ouId && Object.assign(params, { ouId: id, ouName, stockId: '', stockName: '' }),
  })

  /** The device of a store's user works for that store. */
  const isStore = Number(kept.platformType.get()) === 2
  /** A type is never saved without its warehouse. */
  function isComplete() {
    if (!params.ouId) toast(t('ouMissing', '请选择组织'))
    else if (!params.stockId) toast(t('PleaseSelectWarehouse', '请选择仓库'))
    return !!params.ouId && !!params.stockId
  }
  const select = (request: SelectRequest) => !isStore && pick(request)

  return {
    params,
    typeName,
    isThere,
    failure,
    load,
    isStore,
    chooseOu: () => select(ouRequest('outOu')),
    chooseStock: () =>
      params.ouId
        ? select(
            stockRequest(
              'stock',
              { RouteName: 'rearCompartmentSettings', OuIdList: [params.ouId] },
              { contactControl: true },
            ),
          )
        : toast(t('ouMissing', '请选择组织')),
    chooseType: () =>
      isComplete() &&
      page.openWith(
        setreartypeName,
        { typeName: typeName.value, typeId: params.typeId, ouId: params.ouId, stockId: params.stockId },
        '/pages/inv/rearCompartmentSettings/typeSet',
      ),

    async save() {
      if (!isComplete()) return
      const { typeId, ouId, stockId } = params
      try {
        await withLoading('处理中，请稍候', () => updateRecordUser({ typeId, stockId, ouId }))
        savedStockId.value = stockId
        toast(t('SaveSuccess', '保存成功'))
      } catch (error) {
        showError(error)
      }
    },
  }
}
