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
  const savedHeader = shallowRef<Header>()
  const newStock = shallowRef<Typed['stock']>()
  const header = computed(() => savedHeader.value && { ...savedHeader.value, ...newStock.value })
  const failure = shallowRef<unknown>()
  const search = newSearch()
  /** Typed quantities. They survive another search and the next page, and are saved together. */
  const typedLinesById = reactive(new Map<number, Typed['lines'][number]>())
  const isModified = computed(() => !!newStock.value || typedLinesById.size > 0)
  const unsaved = useTyped<Typed>({
    about: 'address',
    held: () => (isModified.value ? { stock: newStock.value, lines: [...typedLinesById.values()] } : undefined),
    question: ['NotSaved', '修改还没有保存'],
    t,
  })
  const isClosed = computed(() => isConfirmed(header.value))
  const list = usePagedList({
    pageSize: 25,
    query: () => ({ ...search }),
    fetch: ({ skip, take, signal, query: listQuery }) => preparation.lines(id, listQuery, skip, take, signal),
  })

  const reading = useReading(id, t, savedHeader, list.items)

  async function load() {
    failure.value = undefined
    try {
      const [found] = await Promise.all([preparation.header(id), list.refresh()])
      savedHeader.value = found
      // A colleague has confirmed the bill, so nothing can be changed any more.
      if (isClosed.value) forget()
    } catch (error) {
      if (savedHeader.value) return showError(error)
      failure.value = error
      tellFailure(error)
    }
  }
  function forget() {
    typedLinesById.clear()
    newStock.value = undefined
  }
  async function begin() {
    await load()
    const entries = isClosed.value ? undefined : await unsaved.resume()
    newStock.value = entries?.stock
    for (const line of entries?.lines ?? []) typedLinesById.set(line.id, line)
  }
  // The bill may have been confirmed on a page above this one, because the list of its machines opens the same bill
  // again.
  onShow(() => (header.value ? load() : begin()))

  const qtyOf = (line: Line) => typedLinesById.get(line.id)?.qty ?? line.qty
  function setQty(line: Line, qty: number) {
    if (qty === line.qty) typedLinesById.delete(line.id)
    else typedLinesById.set(line.id, { ...line, qty, before: line.qty })
  }
  const { pick } = usePicks({
    outStock: ([stock]) =>
      void (newStock.value = { outStockId: Number(stock.id), ouStockName: String(stock.stockName) }),
  })

  async function save() {
    if (!isModified.value) return toast(t('NoDataModified', '没有修改任何数据'))
    const emptyLine = [...list.items.value, ...typedLinesById.values()].find((line) => !qtyOf(line))
    if (emptyLine) return dialogs.alert(t('TheStockQtyZero4', '条码: {0} 备货数量不能为0', emptyLine.barCode))
    const savingText = t('Saving', '保存中')
    const [stock, lines] = [newStock.value, [...typedLinesById.values()]]
    const linesBefore = lines.map((line) => ({ ...line, qty: line.before }))
    try {
      const { header: currentHeader, now: billNow } = await withLoading(savingText, () => fetchPreparation(id))
      // Merges the user's changes into the present bill, since a colleague may also be editing it.
      const merged = await resolve<Shown>({
        shown: shownOf(savedHeader.value!, linesBefore),
        typed: shownOf({ ...savedHeader.value!, ...stock }, lines),
        now: billNow,
        together: [['outStockId', 'ouStockName']],
        factsOf: (shown) => factsOf(shown, t),
        t,
      })
      if (!merged) return
      const { outStockId, ouStockName } = merged
      // A line that a colleague has deleted isn't added again.
      const changedLines = lines
        .filter(({ id: line }) => `line ${line}` in billNow)
        .map(({ before: _before, ...line }) => ({ ...line, qty: merged[`line ${line.id}`]!.qty }))
      await withLoading(savingText, () => preparation.save({ ...currentHeader, outStockId, ouStockName }, changedLines))
      const grown = changedLines.reduce(
        (sum, { id: line, qty }) => FLOAT_CALC.add(sum, FLOAT_CALC.subtract(qty, billNow[`line ${line}`]!.qty)),
        0,
      )
      reading.saved(stock && { outStockId, ouStockName }, changedLines, grown)
    } catch (error) {
      showError(error)
      return load()
    }
    // The typed quantities stay visible until the saved bill has been loaded.
    await withLoading(savingText, load)
    forget()
    toast(t('SaveSuccess', '保存成功'))
  }
  /** Each step sets its own text. */
  const texts: { doing?: Text } = {}
  const stepping = useAttempt<'confirm' | 'remove', unknown>({
    name: `preparation:${id}`,
    refusesTwins: true,
    async find(action) {
      const currentHeader = await preparation.header(id).catch((error: Error) => {
        // The user has just seen the bill, so a clear refusal means that it was deleted.
        if (!isRefusal(error)) throw error
      })
      const isDone = action === 'remove' ? !currentHeader : isConfirmed(currentHeader || undefined)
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
    failure,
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
