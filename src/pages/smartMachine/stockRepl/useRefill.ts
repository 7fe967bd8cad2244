import { computed, reactive, ref, shallowRef } from 'vue'
import { showError, useRights } from '@/api'
import { refreshSet, useTyped } from '@/changes'
import { dialogs, toast, usePage } from '@/platform'
import {
  fillMachine,
  findMachines,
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
  const changesBySlot = reactive(new Map<number, Partial<Slot>>())
  const typed = useTyped({
    about: () => machine.value && `machine ${machine.value.id}`,
    held: () => (changesBySlot.size ? [...changesBySlot] : undefined),
    t,
  })
  void typed.resume().then((entries = []) => {
    for (const [slot, fields] of entries) changesBySlot.set(slot, fields)
  })
  const { isHidden } = useRights('replenishmentList')
  const [isLoaded, hasFailed] = [ref(false), ref(false)]
  const slots = computed(() => slotsOf(machine.value, supplies.value, changesBySlot))
  const chosenSlots = computed(() => slots.value.filter(({ checked, qty }) => checked && qty > 0))
  const pieces = computed(() => chosenSlots.value.reduce((sum, { qty }) => sum + qty, 0))

  /**
   * Loads the machine again, because guests may have bought something since the list was loaded, or a colleague may
   * have filled the machine.
   */
  async function load() {
    if (!machine.value || !ouId) return void (isLoaded.value = true)
    const { id, stockId } = machine.value
    hasFailed.value = false
    try {
      const [{ items }, stock] = await Promise.all([
        findMachines({ ouIds: [ouId], stockIds: [stockId], isGetProductInfo: true, skipCount: 0, maxResultCount: 10 }),
        supplyStock(ouId),
      ])
      const supplyRows = stock ? (await suppliesIn(ouId, [stock.id], { skip: 0, take: 9999 })).items : []
      const qtyBySku = new Map<number, number>()
      for (const { skuId, nowQty } of supplyRows) qtyBySku.set(skuId, (qtyBySku.get(skuId) ?? 0) + Number(nowQty))
      machine.value = items.find((one) => one.id === id)
      ;[supply.value, supplies.value, isLoaded.value] = [stock, qtyBySku, true]
    } catch (error) {
      showError(error)
      hasFailed.value = !isLoaded.value
    }
  }
  onShow(load)

  const transfer = useTransfer(`refill:${machine.value?.id}`, ['refilling', '补货中'])
  async function confirm() {
    const { vendorCode, mapName, stockId } = machine.value!
    if (!supply.value) return dialogs.alert(t('noSupplyStock', '场域没有设置备货仓'))
    if (slots.value.every(({ maxQty }) => !maxQty))
      return dialogs.alert(t('supplyLacks', '备货仓没有这些商品，请先确认备货单'))
    if (!chosenSlots.value.length) return toast(t('chooseSlots', '请勾选货道'))
    const { id, stockName } = supply.value
    const qty = pieces.value
    const goods = chosenSlots.value.map((slot) => ({ skuId: slot.skuId, productId: slot.productId, qty: slot.qty }))
    const place = `${vendorCode} ${mapName ?? ''}`.trim()
    if (!(await dialogs.confirm(t('sureRefill', '从 {0} 补 {1} 件到 {2}？', stockName, qty, place)))) return
    const billId = await transfer({ ouId, outStockId: id, inStockId: stockId, goods }, () =>
      fillMachine({ ouId, outStockId: id, machineStockId: stockId, goods }),
    )
    if (!billId) return load()
    changesBySlot.clear()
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
    hasFailed,
    load,
    confirm,
    mayFill: computed(() => !isHidden('Create')),
    change: (slot: Slot, fields: Partial<Slot>) =>
      void changesBySlot.set(slot.id, { ...changesBySlot.get(slot.id), ...fields }),
  }
}
