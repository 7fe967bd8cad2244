import { computed, reactive, ref, shallowReactive, shallowRef, toRaw } from 'vue'
import { showError } from '@/api'
import { changesOf, gather, type GridCell, netChange, piecesIn } from '@/bills/lines'
import {
  type AddGoodsAnswer,
  type AddGoodsQuestion,
  specConfig,
  specResult,
  stockStorageTipsResult,
} from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { usePagedList } from '@/components'
import { useTyped } from '@/changes'
import { isSameJson, patch } from '@/common'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import { loadCells } from './cells'
import { findProducts, type Product, type Search } from './goods'
import { usePrices } from './usePrices'

/** The entries for a product. They're kept until the page is left, whatever is searched meanwhile. */
interface Choice {
  cells: GridCell[]
  changes: AddGoodsAnswer
}

const fromNowhere: AddGoodsQuestion = {
  productId: '',
  totalQty: 0,
  httpParams: { id: 0, outOuId: '', outStockId: '', inOuId: '', inStockId: '', productCode: '', billType: 0 },
}

const copyOf = (cells: GridCell[]) => cells.map((cell) => ({ ...toRaw(cell) }))

export function useAddDtl() {
  const { stack, isShown, onShow, onLeave } = usePage()
  const t = useBillTexts()
  const config = specConfig.get() ?? fromNowhere
  const search = reactive<Search>({ text: '', mode: 2 })
  const list = usePagedList<Product, Search>({
    // Without a text both ways of searching find the same.
    query: () => (search.text ? { ...search } : { text: '', mode: 2 }),
    fetch: ({ query, ...page }) => findProducts(config, query, page),
  })
  onShow(() => list.items.value.length || list.refresh())

  const choices = shallowReactive(new Map<number, Choice>())
  const answer = computed(() => gather([...choices.values()].map((choice) => choice.changes)))
  const hasChanges = computed(() => Object.values(answer.value).some((rows) => rows.length))
  const selectedQty = (id: number) => piecesIn(choices.get(id)?.cells ?? [])

  /** The product whose sizes are open, and what is entered there now. */
  const currentProduct = shallowRef<Product>()
  const cells = ref<GridCell[]>([])

  const typed = useTyped({
    about: () => `${config.cachedDataKey}/${config.locationCode ?? ''}`,
    held() {
      const currentGrid = currentProduct.value && { product: currentProduct.value, cells: copyOf(cells.value) }
      return choices.size || currentGrid
        ? { choices: [...choices], ...(currentGrid && { open: currentGrid }) }
        : undefined
    },
    t,
    question: false,
  })
  function takeUp(entries: NonNullable<ReturnType<typeof typed.takeOwn>>) {
    for (const [id, choice] of entries.choices) choices.set(id, choice)
    if (entries.open) patch(cells, { value: entries.open.cells })
    currentProduct.value = entries.open?.product
  }
  const ownEntries = typed.takeOwn()
  if (ownEntries) takeUp(ownEntries)

  /** Some bills take only certain products. */
  const allowedIds = config.httpParams.ids?.length ? new Set(config.httpParams.ids.map(Number)) : undefined
  const isAllowed = ({ id }: Product) => allowedIds?.has(Number(id)) ?? true

  async function open(product: Product) {
    if (!isAllowed(product)) return toast(t('notInIds', '商品不在可录范围内'))
    try {
      const choice = choices.get(product.id)
      cells.value = choice
        ? copyOf(choice.cells)
        : await withLoading(t('loading', '加载中'), () => loadCells(config, product))
      currentProduct.value = product
    } catch (error) {
      showError(error)
    }
  }

  const prices = usePrices(config.priced, cells)

  function confirm() {
    if (prices.fault()) return toast(prices.fault()!)
    const entered = copyOf(cells.value)
    choices.set(currentProduct.value!.id, { cells: entered, changes: changesOf(entered) })
    currentProduct.value = undefined
  }

  async function close() {
    const cellsBefore = choices.get(currentProduct.value!.id)?.cells
    const isChanged = cells.value.some(
      (cell, at) =>
        cell.qty !== (cellsBefore?.[at].qty ?? (cell.line ? cell.held : 0)) ||
        (cell.isRepriced && !isSameJson(cell.prices, cellsBefore?.[at].prices)),
    )
    const question = t('dropEntered', '刚才录入的内容还没有确定，放弃吗？')
    if (isChanged && !(await dialogs.destroy(question, '不保存退出', '继续编辑'))) return
    currentProduct.value = undefined
  }

  async function begin() {
    const entries = await typed.resume()
    if (entries) {
      takeUp(entries)
      // The bill may have changed since these entries were made.
      await reread().catch(showError)
    } else if (config.product) await open(config.product)
  }
  // After a reload, everything has been restored already.
  if (!ownEntries) void begin()

  /** The goods that were last passed to the bill. */
  let passedGoods: AddGoodsAnswer | undefined
  let passedAt = 0

  /**
   * Reads the bill again, since it hasn't taken the entries yet and may have changed. What was typed replaces the quantities
   * that it has now: otherwise a colleague's pieces, or those of an unconfirmed save, would be added a second time.
   */
  async function reread() {
    for (const [id, { cells: entered }] of choices) {
      const { productCode, productName } = entered[0].sku
      const reloadedCells = await loadCells(config, { id, productCode, productName })
      const enteredCellFor = (cell: GridCell) =>
        entered.find(
          (other) =>
            other.sku.skuId === cell.sku.skuId && Object.values(changesOf([other])).some((rows) => rows.length),
        )
      const merged = reloadedCells.map((cell) => {
        const { qty, prices, isRepriced, hasTypedAmount } = enteredCellFor(cell) ?? cell
        return cell.lock ? cell : { ...cell, qty, prices, isRepriced, hasTypedAmount }
      })
      choices.set(id, { cells: merged, changes: changesOf(merged) })
    }
  }

  async function finish() {
    // A second tap must not bring the same goods into the bill twice.
    if (passedGoods === answer.value && performance.now() - passedAt < 3000) return
    try {
      if (passedGoods && config.emitKey) await withLoading(t('loading', '加载中'), reread)
    } catch (error) {
      return showError(error)
    }
    passedGoods = answer.value
    passedAt = performance.now()
    if (config.emitKey) {
      if (!events.emit(config.emitKey, passedGoods, config.pageKey))
        toast(t('openerGone', '单据已关闭，请返回后从单据中重新打开'))
      return
    }
    specResult.set(passedGoods)
    await stack.back()
  }

  let isTaken = false
  const leave = () => void (isTaken && isShown.value && stack.back())
  events.on('specSaveEnd', () => {
    isTaken = !!passedGoods
    leave()
  })

  onShow(() => {
    // A user who comes back from the stock tips page may try again at once.
    passedAt = -Infinity
    // This page is still open if the sign-in page covered it when the bill took the goods.
    leave()
  })
  /** Whether the bill has the goods, or gets them now because the user has made a choice on the stock tips page. */
  const isSettled = () => passedGoods === answer.value && (!config.emitKey || isTaken || !!stockStorageTipsResult.get())
  onLeave(() => !hasChanges.value || isSettled() || typed.mayReplace())

  return {
    config,
    t,
    list,
    search,
    selectedQty,
    hasChanges,
    currentProduct,
    cells,
    prices,
    isAllowed,
    open,
    confirm,
    close,
    finish,
    chosenProducts: computed(() => [...choices.keys()].filter(selectedQty).length),
    diffQty: computed(() => netChange(answer.value)),
  }
}
