import { reactive, shallowRef } from 'vue'
import { ServerError, showError } from '@/api'
import { loadEmployee, type DeviceUser } from '@/backRoom'
import { useBillTexts } from '@/bills/texts'
import { mayBeDone } from '@/changes'
import { patch } from '@/common'
import { BlockedError, tellFailure } from '@/components'
import { missingIn } from '@/lists'
import { dialogs, toast, withLoading } from '@/platform'
import { playSound, refusal, scanCode, useCodes, type CodeAnswer } from '@/scan'
import { useScope } from '@/store'
import {
  bindGoods,
  fetchAndProcessBills,
  goodsAt,
  queryLocation,
  queryProductLocation,
  unbindGoods,
  type StorageLocation,
  type StoredRow,
} from './places'

/** 1 binds scanned goods to the location, 2 shows what it holds. */
export type BindValue = 1 | 2

interface Goods {
  skuId: number
  barcode: string
  productName?: string
}
/** The meaning of a code: goods, another location, or an item number to choose a size of. It may have no answer. */
type Found = { goods: Goods } | { location: StorageLocation } | { productCode: string } | { error: unknown } | undefined

/** Storage locations of the device's warehouse: first the location is scanned, then what lies there. */
export function useLocations() {
  const t = useBillTexts()
  const device = shallowRef<DeviceUser>()
  const failed = shallowRef<unknown>()
  const state = reactive({
    bindValue: 1 as BindValue,
    location: undefined as StorageLocation | undefined,
    bills: [] as StoredRow[],
    /** An item number whose sizes are offered. */
    scanKey: '',
  })

  async function loadDevice() {
    failed.value = undefined
    // The device may still be registered for the last shop.
    const missing = missingIn(useScope())
    if (missing) return void (failed.value = new BlockedError(missing))
    try {
      device.value = await withLoading(t('loading', '加载中'), loadEmployee)
    } catch (error) {
      failed.value = error
      tellFailure(error)
    }
  }
  let loadingDevice = loadDevice()

  const notFound = (code: string) => refusal(t('locationNotFound', '储位不存在'), code)

  async function takeLocation(location: StorageLocation | undefined, code: string): Promise<CodeAnswer> {
    patch(state, { location: undefined, bills: [] })
    const place = device.value!
    if (!location) return notFound(code)
    if (state.bindValue === 2 && !(await queryProductLocation(place, location.id)))
      return refusal(t('locationIsEmpty', '储位上没有商品'), code)
    state.location = location
    state.bills = await goodsAt(place, location.id)
    const note =
      state.bindValue === 1
        ? t('scanGoodsForIt', '请扫描放在这里的商品')
        : t('goodsHere', '{0} 种商品', state.bills.length)
    return { sound: 'success', title: location.locationCode, note }
  }

  /** Binds goods to the location. Without an answer it looks whether they are bound, since a second attempt would be refused. */
  async function bind(goods: Goods, location: StorageLocation) {
    try {
      await bindGoods(device.value!, location, goods.skuId)
    } catch (error) {
      if (!mayBeDone(error)) throw error
      const bills = await fetchAndProcessBills(device.value!, goods.barcode)
      if (!bills.some(({ locationCode }) => locationCode === location.locationCode)) throw error
    }
  }

  async function takeGoods(goods: Goods): Promise<CodeAnswer> {
    const { location, bindValue } = state
    if (!location) return refusal(t('locationNotConfirmed', '储位没有确认存在'), goods.barcode)
    if (bindValue === 1) await bind(goods, location)
    const isHere = (row: StoredRow) => Number(row.locationCode === location.locationCode)
    const bills = await fetchAndProcessBills(device.value!, goods.barcode)
    state.bills = bills.sort((one, other) => isHere(other) - isHere(one))
    const title = state.bills[0]?.productName ?? goods.productName ?? goods.barcode
    return { sound: 'success', title, note: bindValue === 1 ? `→ ${location.locationCode}` : goods.barcode }
  }

  async function find(code: string): Promise<Found> {
    await loadingDevice
    if (!state.location) return undefined
    try {
      const sku = await scanCode({ skuCode: code, outOuId: device.value!.ouId, inventoryStatus: [1, 2, 3, 4] })
      if (sku) return { goods: sku }
    } catch (error) {
      if (!(error instanceof ServerError) || error.outcome !== 'refused') throw error
    }
    const location = await queryLocation(device.value!, code)
    return location ? { location } : { productCode: code }
  }

  const codes = useCodes<Found>({
    antiRepeatWindow: 300,
    lookUp: (code) => find(code).catch((error: unknown) => ({ error })),
    async take(found, code) {
      if (state.scanKey) return refusal(t('scanInPopup', '请先关闭弹窗，再扫一次'), code)
      // This code may have been the next location: goods that are scanned now must not be bound to the last one.
      if (found && 'error' in found) {
        patch(state, { location: undefined, bills: [] })
        throw found.error
      }
      if (!device.value) return refusal(t('deviceNotLoaded', '本机信息还没有载入，请再扫一次'), code)
      const result = found ?? (await find(code))
      if (!result) return takeLocation(await queryLocation(device.value, code), code)
      if ('location' in result) return takeLocation(result.location, code)
      if ('goods' in result) return takeGoods(result.goods)
      if ('error' in result) throw result.error
      await codes.closeCamera()
      // The user may not be looking at the screen, so the choice opens with a sound.
      playSound('shortage')
      state.scanKey = result.productCode
      return undefined
    },
  })

  return {
    t,
    device,
    failed,
    state,
    codes,
    begin: () => (loadingDevice = loadDevice()),
    changeMode(bindValue: BindValue) {
      patch(state, { bindValue, location: undefined, bills: [] })
      codes.clear()
    },
    /** Takes goods that were chosen by their item number. */
    async choose(goods: Goods) {
      state.scanKey = ''
      try {
        codes.tell(await withLoading(t('loading', '加载中'), () => takeGoods(goods)))
      } catch (error) {
        showError(error)
      }
    },
    async unbind(row: StoredRow) {
      if (
        !(await dialogs.destroy(
          t('unbindAsk', '{0} 不再放在 {1}？', row.productName, row.locationCode),
          t('unbind', '解绑'),
        ))
      )
        return
      try {
        await withLoading(t('isSaving', '保存中'), () => unbindGoods(row.bindingId))
        state.bills = state.bills.filter((other) => other !== row)
        toast(t('unbound', '已解绑'))
      } catch (error) {
        showError(error)
      }
    },
  }
}
export type Locations = ReturnType<typeof useLocations>
