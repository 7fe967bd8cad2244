import { computed, reactive, ref, shallowRef } from 'vue'
import { once, showError, useRights } from '@/api'
import { usePagedList } from '@/components'
import { refreshSet } from '@/lists'
import { dialogs, keepOverReload, storedFamily, toast, usePage, withLoading } from '@/platform'
import { newSearch, useRoomTexts } from '@/roomService'
import { stockRequest, usePicks } from '@/select'
import { preparation, type Header, type Line } from './preparation'

interface Typed {
  stock?: Pick<Header, 'outStockId' | 'ouStockName'>
  lines: Line[]
}
const typedPreparation = storedFamily<Typed>('typedPreparation:', { in: 'session', until: 'signOut' })

/** A preparation bill: what is to be brought into the house, from which warehouse. */
export function usePreparation() {
  const { query, stack, onLeave } = usePage()
  const t = useRoomTexts()
  const id = query.number('id') || 0
  const { isHidden } = useRights('stockPrepOrder')
  const saved = shallowRef<Header>()
  const newStock = shallowRef<Typed['stock']>()
  const header = computed(() => saved.value && { ...saved.value, ...newStock.value })
  const failed = ref(false)
  const search = newSearch()
  /** Quantities that were typed. They outlive another search and the next page, and are saved together. */
  const typed = reactive(new Map<number, Line>())
  const isModified = computed(() => !!newStock.value || typed.size > 0)
  // The list of machines opens the same bill once more, above this page.
  const left = keepOverReload(typedPreparation.of(`${id}/${query.text('auvVendor')}`), () =>
    isModified.value ? { stock: newStock.value, lines: [...typed.values()] } : undefined,
  )
  newStock.value = left?.stock
  for (const line of left?.lines ?? []) typed.set(line.id, line)
  const isConfirmed = computed(() => header.value?.status === 4)
  const list = usePagedList({
    pageSize: 25,
    query: () => ({ ...search }),
    fetch: ({ skip, take, signal, query: asked }) => preparation.lines(id, asked, skip, take, signal),
  })

  async function load() {
    failed.value = false
    try {
      const [found] = await Promise.all([preparation.header(id), list.refresh()])
      saved.value = found
      // A colleague has confirmed it: nothing can be changed any more.
      if (isConfirmed.value) forget()
    } catch (error) {
      showError(error)
      failed.value = !saved.value
    }
  }
  function forget() {
    typed.clear()
    newStock.value = undefined
  }
  void load()
  onLeave(() => !isModified.value || dialogs.discard(t('NotSaved', '修改还没有保存')))

  const qtyOf = (line: Line) => typed.get(line.id)?.qty ?? line.qty
  function setQty(line: Line, qty: number) {
    if (qty === line.qty) typed.delete(line.id)
    else typed.set(line.id, { ...line, qty })
  }
  const { pick } = usePicks({
    outStock: ([stock]) =>
      void (newStock.value = { outStockId: Number(stock.id), ouStockName: String(stock.stockName) }),
  })

  async function save() {
    if (!isModified.value) return toast(t('NoDataModified', '没有修改任何数据'))
    const empty = [...list.items.value, ...typed.values()].find((line) => !qtyOf(line))
    if (empty) return dialogs.alert(t('TheStockQtyZero4', '条码: {0} 备货数量不能为0', empty.barCode))
    const stock = newStock.value
    const lines = [...typed.values()]
    const wasSaved = async () => {
      const now = await preparation.header(id)
      const { items } = await preparation.lines(id, { type: 1, text: '' }, 0, 99999)
      return (
        (!stock || Number(now.outStockId) === stock.outStockId) &&
        lines.every((line) => items.find((other) => other.id === line.id)?.qty === line.qty)
      )
    }
    // The bill goes back whole: as it is now, since a colleague may have chosen the warehouse meanwhile.
    const work = async () => preparation.save({ ...(await preparation.header(id)), ...stock }, lines)
    if (!(await once(t('Saving', '保存中'), work, wasSaved))) return load()
    forget()
    toast(t('SaveSuccess', '保存成功'))
    await load()
  }
  async function confirm() {
    if (isModified.value) return dialogs.alert(t('PleaseSaveModifiedDataFirst', '请先保存修改的数据'))
    if (!header.value?.outStockId) return dialogs.alert(t('StockingWarehouseCannotBeEmpty', '出库仓库不能为空'))
    const { outStockId, qty, status } = header.value
    if (
      !(await dialogs.confirm(
        t('sureConfirmPrep', '确认备货吗？商品将从 {0} 出库，确认后不能修改', header.value.ouStockName),
      ))
    )
      return
    const now = await withLoading(t('loading', '加载中'), () => preparation.header(id)).catch(showError)
    if (!now) return
    if (now.outStockId !== outStockId || now.qty !== qty || now.status !== status) {
      await load()
      return dialogs.alert(t('prepChanged', '同事刚刚处理过这张备货单，请核对后再确认'))
    }
    const isDone = await once(
      t('ConfirmStockPrepInProgress', '确认备货中'),
      () => preparation.confirm(id),
      async () => (await preparation.header(id)).status === 4,
    )
    if (isDone) refreshSet()
    await load()
  }
  async function remove() {
    if (!(await dialogs.destroy(t('sureDelete', '确定要删除吗？'), t('Delete', '删除')))) return
    const isGone = () =>
      preparation.header(id).then(
        () => false,
        (error: Error) => error.name !== 'AbortError' && /不存在|删除/.test(error.message),
      )
    if (!(await once(t('PendingDeletion', '删除中'), () => preparation.remove(header.value!), isGone))) return
    forget()
    refreshSet()
    await stack.back()
  }

  return {
    t,
    id,
    header,
    failed,
    search,
    list,
    isConfirmed,
    isModified,
    mayEdit: computed(() => !isConfirmed.value && !isHidden('Update')),
    mayDelete: computed(() => !isConfirmed.value && !isHidden('Delete')),
    qtyOf,
    setQty,
    load,
    save,
    confirm,
    remove,
    chooseStock: () => pick(stockRequest('outStock', { RouteName: 'stockPrepOrder' })),
  }
}
