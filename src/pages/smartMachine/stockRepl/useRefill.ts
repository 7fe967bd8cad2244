import { computed, reactive, ref, shallowRef } from 'vue'
import { showError, useRights } from '@/api'
import { refreshSet, useTyped } from '@/changes'
import { dialogs, toast, usePage } from '@/platform'
import {
  fillMachine,
  machineQuery,
  RoomServiceParams,
  stockReplDetailData,
  suppliesIn,
  supplyStock,
  useMachineTexts,
  useTransfer,
  type Slot,
} from '@/smartMachine'
import { slotsOf } from './slots'

/** Moves goods from the house's supply into one machine. */
export function useRefill() {
  const { stack, onShow } = usePage()
  const t = useMachineTexts()
  const machine = shallowRef(stockReplDetailData.get())
  const ouId = RoomServiceParams.get()?.id ?? 0
  const supply = shallowRef<{ id: number; stockName: string } | null>()
  const supplies = shallowRef(new Map<number, number>())
  const changed = reactive(new Map<number, Partial<Slot>>())
  const typed = useTyped({
    about: () => machine.value && `machine ${machine.value.id}`,
    held: () => (changed.size ? [...changed] : undefined),
    t,
  })
  void typed.resume().then((left = []) => {
    for (const [slot, fields] of left) changed.set(slot, fields)
  })
  const { isHidden } = useRights('replenishmentList')
  const [isLoaded, failed] = [ref(false), ref(false)]
  const slots = computed(() => slotsOf(machine.value, supplies.value, changed))
  const chosen = computed(() => slots.value.filter(({ checked, qty }) => checked && qty > 0))
  const pieces = computed(() => chosen.value.reduce((sum, { qty }) => sum + qty, 0))

  /**
   * Loads the machine again, because guests may have bought something since the list was loaded, or a colleague may
   * have filled the machine.
   */
  async function load() {
    if (!machine.value || !ouId) return void (isLoaded.value = true)
    const { id, stockId } = machine.value
    failed.value = false
    try {
      const [{ items }, stock] = await Promise.all([
        machineQuery({ ouIds: [ouId], stockIds: [stockId], isGetProductInfo: true, skipCount: 0, maxResultCount: 10 }),
        supplyStock(ouId),
      ])
      const found = stock ? (await suppliesIn(ouId, [stock.id], { skip: 0, take: 9999 })).items : []
      const there = new Map<number, number>()
      for (const { skuId, nowQty } of found) there.set(skuId, (there.get(skuId) ?? 0) + nowQty)
      machine.value = items.find((one) => one.id === id)
      ;[supply.value, supplies.value, isLoaded.value] = [stock, there, true]
    } catch (error) {
      showError(error)
      failed.value = !isLoaded.value
    }
  }
  onShow(load)

  const transfer = useTransfer(`refill:${machine.value?.id}`, ['refilling', '补货中'])
  async function confirm() {
    const { vendorCode, mapName, stockId } = machine.value!
    if (!supply.value) return dialogs.alert(t('noSupplyStock', '场域没有设置备货仓'))
    if (slots.value.every(({ most }) => !most))
      return dialogs.alert(t('supplyLacks', '备货仓没有这些商品，请先确认备货单'))
    if (!chosen.value.length) return toast(t('chooseSlots', '请勾选货道'))
    const { id, stockName } = supply.value
    const qty = pieces.value
    const goods = chosen.value.map((slot) => ({ skuId: slot.skuId, productId: slot.productId, qty: slot.qty }))
    const place = `${vendorCode} ${mapName ?? ''}`.trim()
    if (!(await dialogs.confirm(t('sureRefill', '从 {0} 补 {1} 件到 {2}？', stockName, qty, place)))) return
    const made = await transfer({ ouId, outStockId: id, inStockId: stockId, goods }, () =>
      fillMachine({ ouId, outStockId: id, machineStockId: stockId, goods }),
    )
    if (!made) return load()
    changed.clear()
    toast(t('refilled', '补货成功'))
    stockReplDetailData.remove()
    refreshSet()
    await stack.back()
  }

  return {
    t,
    machine,
    slots,
    pieces,
    isLoaded,
    failed,
    load,
    confirm,
    mayFill: computed(() => !isHidden('Create')),
    change: (slot: Slot, fields: Partial<Slot>) => void changed.set(slot.id, { ...changed.get(slot.id), ...fields }),
  }
}
