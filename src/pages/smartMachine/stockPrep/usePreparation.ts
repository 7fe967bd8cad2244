import { computed, reactive, shallowRef } from 'vue'
import { showError, useRights, type Text } from '@/api'
import { isRefusal, refreshSet, resolve, useAttempt, useTyped } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { tellFailure, usePagedList } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { stockRequest, usePicks } from '@/select'
import { newSearch, useMachineTexts } from '@/smartMachine'
import { factsOf, isConfirmed, preparation, shownOf, type Header, type Line, type Shown } from './preparation'
import { fetchPreparation, useReading } from './useReading'

interface Typed {
  stock?: Pick<Header, 'outStockId' | 'ouStockName'>
  /** The changed lines, each with the quantity from before. */
  lines: (Line & { before: number })[]
}

/** A preparation bill: what is to be brought into the house, from which warehouse. */
export function usePreparation() {
  const { query, stack, onShow } = usePage()
  const t = useMachineTexts()
  const id = query.number('id') || 0
  const { isHidden } = useRights('stockPrepOrder')
  const saved = shallowRef<Header>()
  const newStock = shallowRef<Typed['stock']>()
  const header = computed(() => saved.value && { ...saved.value, ...newStock.value })
  const failed = shallowRef<unknown>()
  const search = newSearch()
  /** Typed quantities. They survive another search and the next page, and are saved together. */
  const typed = reactive(new Map<number, Typed['lines'][number]>())
  const isModified = computed(() => !!newStock.value || typed.size > 0)
  const keeping = useTyped<Typed>({
    about: 'address',
    held: () => (isModified.value ? { stock: newStock.value, lines: [...typed.values()] } : undefined),
    question: ['NotSaved', '修改还没有保存'],
    t,
  })
  const isClosed = computed(() => isConfirmed(header.value))
  const list = usePagedList({
    pageSize: 25,
    query: () => ({ ...search }),
    fetch: ({ skip, take, signal, query: asked }) => preparation.lines(id, asked, skip, take, signal),
  })

  const reading = useReading(id, t, saved, list.items)

  async function load() {
    failed.value = undefined
    try {
      const [found] = await Promise.all([preparation.header(id), list.refresh()])
      saved.value = found
      // A colleague has confirmed the bill, so nothing can be changed any more.
      if (isClosed.value) forget()
    } catch (error) {
      if (saved.value) return showError(error)
      failed.value = error
      tellFailure(error)
    }
  }
  function forget() {
    typed.clear()
    newStock.value = undefined
  }
  async function begin() {
    await load()
    const left = isClosed.value ? undefined : await keeping.resume()
    newStock.value = left?.stock
    for (const line of left?.lines ?? []) typed.set(line.id, line)
  }
  // The bill may have been confirmed on a page above this one, because the list of its machines opens the same bill
  // again.
  onShow(() => (header.value ? load() : begin()))

  const qtyOf = (line: Line) => typed.get(line.id)?.qty ?? line.qty
  function setQty(line: Line, qty: number) {
    if (qty === line.qty) typed.delete(line.id)
    else typed.set(line.id, { ...line, qty, before: line.qty })
  }
  const { pick } = usePicks({
    outStock: ([stock]) =>
      void (newStock.value = { outStockId: Number(stock.id), ouStockName: String(stock.stockName) }),
  })

  async function save() {
    if (!isModified.value) return toast(t('NoDataModified', '没有修改任何数据'))
    const empty = [...list.items.value, ...typed.values()].find((line) => !qtyOf(line))
    if (empty) return dialogs.alert(t('TheStockQtyZero4', '条码: {0} 备货数量不能为0', empty.barCode))
    const saving = t('Saving', '保存中')
    const [stock, lines] = [newStock.value, [...typed.values()]]
    const before = lines.map((line) => ({ ...line, qty: line.before }))
    try {
      const { header: found, now } = await withLoading(saving, () => fetchPreparation(id))
      // Merges the user's changes into the present bill, since a colleague may also be editing it.
      const sent = await resolve<Shown>({
        shown: shownOf(saved.value!, before),
        typed: shownOf({ ...saved.value!, ...stock }, lines),
        now,
        together: [['outStockId', 'ouStockName']],
        factsOf: (shown) => factsOf(shown, t),
        t,
      })
      if (!sent) return
      const { outStockId, ouStockName } = sent
      // A line that a colleague has deleted isn't added again.
      const changed = lines
        .filter(({ id: line }) => `line ${line}` in now)
        .map(({ before: _before, ...line }) => ({ ...line, qty: sent[`line ${line.id}`]!.qty }))
      await withLoading(saving, () => preparation.save({ ...found, outStockId, ouStockName }, changed))
      const grown = changed.reduce(
        (sum, { id: line, qty }) => FLOAT_CALC.add(sum, FLOAT_CALC.subtract(qty, now[`line ${line}`]!.qty)),
        0,
      )
      reading.saved(stock && { outStockId, ouStockName }, changed, grown)
    } catch (error) {
      showError(error)
      return load()
    }
    // The typed quantities stay visible until the saved bill has been loaded.
    await withLoading(saving, load)
    forget()
    toast(t('SaveSuccess', '保存成功'))
  }
  /** Each step sets its own text. */
  const texts: { doing?: Text } = {}
  const stepping = useAttempt<'confirm' | 'remove', unknown>({
    name: `preparation:${id}`,
    refusesTwins: true,
    async find(action) {
      const now = await preparation.header(id).catch((error: Error) => {
        // The user has just seen the bill, so a clear refusal means that it was deleted.
        if (!isRefusal(error)) throw error
      })
      const isDone = action === 'remove' ? !now : isConfirmed(now || undefined)
      return isDone ? { result: true } : 'missing'
    },
    t,
    texts,
  })
  async function step(name: 'confirm' | 'remove', action: string, work: () => Promise<unknown>) {
    texts.doing = name === 'remove' ? ['PendingDeletion', '删除中'] : ['ConfirmStockPrepInProgress', '确认备货中']
    try {
      return (await reading.accepts(action, !!stepping.open.value)) && !!(await stepping.run(() => name, work))
    } catch (error) {
      showError(error)
      return false
    }
  }
  async function confirm() {
    if (isModified.value) return dialogs.alert(t('PleaseSaveModifiedDataFirst', '请先保存修改的数据'))
    if (!header.value?.outStockId) return dialogs.alert(t('StockingWarehouseCannotBeEmpty', '出库仓库不能为空'))
    const question = t('sureConfirmPrep', '确认备货吗？商品将从 {0} 出库，确认后不能修改', header.value.ouStockName)
    if (!(await dialogs.confirm(question))) return
    if (await step('confirm', t('confirmPrep', '确认备货'), () => preparation.confirm(id))) refreshSet()
    await load()
  }
  async function remove() {
    const action = t('Delete', '删除')
    if (!(await dialogs.destroy(t('sureDelete', '确定要删除吗？'), action))) return
    if (!(await step('remove', action, () => preparation.remove(header.value!)))) return load()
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
    isConfirmed: isClosed,
    isModified,
    mayEdit: computed(() => !isClosed.value && !isHidden('Update')),
    mayDelete: computed(() => !isClosed.value && !isHidden('Delete')),
    qtyOf,
    setQty,
    load,
    save,
    confirm,
    remove,
    chooseStock: () => pick(stockRequest('outStock', { RouteName: 'stockPrepOrder', OuIdList: [] })),
  }
}
