import { FLOAT_CALC } from '@/common'
import { computed, reactive, shallowRef } from 'vue'
import { call, showError, useRights } from '@/api'
import { retailPriceHandler } from '@/bills/goods'
import { usePagedList } from '@/components'
import { refreshSet, useTyped } from '@/changes'
import { dialogs, pageAddress, usePage, withLoading } from '@/platform'
import { newSearch, RoomServiceParams, suppliesIn, supplyStock, useMachineTexts, useTransfer } from '@/smartMachine'
import { stockRequest, usePicks } from '@/select'
import { returnBody, type Line } from './returns'

interface Typed {
  stock?: { id: number; stockName: string }
  lines: [key: string, fields: Partial<Line>][]
}

/** Returns leftover goods from the house's supply to a warehouse. */
export function useReturn() {
  const { stack, onShow } = usePage()
  const t = useMachineTexts()
  const ouId = RoomServiceParams.get()?.id ?? 0
  const supply = shallowRef<{ id: number; stockName: string } | null>()
  const returnStock = shallowRef<Typed['stock']>()
  const { isHidden } = useRights('returnStockOrder')
  const search = newSearch()
  /**
   * The ticks and quantities, kept with their lines when the user searches again. Those from an earlier release have no
   * line.
   */
  const changesByKey = reactive(new Map<string, Partial<Line>>())
  const typed = useTyped<Typed>({
    about: () => String(ouId),
    held: () =>
      changesByKey.size || returnStock.value ? { stock: returnStock.value, lines: [...changesByKey] } : undefined,
    t,
  })
  void typed.resume().then((entries) => {
    if (!entries) return
    returnStock.value = entries.stock
    for (const [key, fields] of entries.lines) changesByKey.set(key, fields)
  })

  const filterOf = ({ type, text }: typeof search) =>
    text.trim()
      ? [{ barAndSkuList: [text.trim()] }, { productCode: [text.trim()] }, { productName: text.trim() }][type - 1]
      : {}
  const list = usePagedList<Line, typeof search>({
    pageSize: 25,
    query: () => ({ ...search }),
    async fetch({ skip, take, signal, query }) {
      if (!ouId) return { items: [], totalCount: 0 }
      const supplyPage = await suppliesIn(
        ouId,
        supply.value ? [supply.value.id] : [],
        { skip, take, signal },
        filterOf(query),
      )
      /**
       * Whether an article has several rows. If they don't name their places, only their ids distinguish them, and
       * these may change with the next answer.
       */
      const isTwice = ({ skuId }: { skuId: number }) => supplyPage.items.filter((one) => one.skuId === skuId).length > 1
      return {
        totalCount: supplyPage.totalCount,
        // The stock report's prices are left out, because the bill uses prices from the chain's price system, or none.
        items: supplyPage.items.map(({ productName, nowQty, retailPrice: _price, ...row }) => ({
          ...row,
          key: `${row.skuId}/${row.storageLocationId || (isTwice(row) && row.id) || (row.storageLocationId ?? '')}`,
          prodcutName: productName,
          most: nowQty,
          qty: nowQty,
          checked: true,
        })),
      }
    },
  })
  const lines = computed(() =>
    list.items.value.map((line) => {
      // Goods may have been moved into a machine meanwhile.
      const mergedLine = { ...line, ...changesByKey.get(line.key), most: line.most }
      return { ...mergedLine, qty: Math.min(mergedLine.qty, line.most) }
    }),
  )
  /**
   * Lines that were changed but aren't in the present search results. Those missing from the unfiltered list have left
   * the supply.
   */
  const unlistedLines = computed(() => {
    if (!search.text.trim() && !list.hasMore.value) return []
    const listedKeys = new Set(list.items.value.map(({ key }) => key))
    return [...changesByKey.values()].flatMap(({ checked = true, ...line }) =>
      line.key && !listedKeys.has(line.key) ? { ...(line as Line), checked, qty: line.qty ?? line.most! } : [],
    )
  })
  const tickedLines = computed(() => [...lines.value, ...unlistedLines.value].filter(({ checked }) => checked))
  const sum = (rows: Line[]) => rows.reduce((total, { qty }) => FLOAT_CALC.add(total, qty), 0)

  async function load() {
    supply.value ??= await supplyStock(ouId).catch(() => null)
    await list.refresh()
  }
  // After a return its bill is shown above this page: when the page is shown again, it loads the remaining stock.
  onShow(load)

  const { pick } = usePicks({
    returnStock: ([stock]) => void (returnStock.value = { id: Number(stock.id), stockName: String(stock.stockName) }),
  })

  const transfer = useTransfer(`return:${ouId}`, ['ReturnInProgress', '退回中'])
  async function confirm() {
    if (!returnStock.value) return dialogs.alert(t('PleaseSelectReturnWarehouse', '请选择退回仓库'))
    if (!tickedLines.value.length) return dialogs.alert(t('PleaseSelectReturnItems', '请选择退仓商品'))
    const rows = tickedLines.value.filter(({ qty }) => qty > 0)
    if (!rows.length) return dialogs.alert(t('ReturnZeroQtyError', '退仓数量为0不能确认退回'))
    if (!supply.value) {
      // The earlier requests for the supply may have failed. Until it is loaded, the list shows all goods of the house.
      try {
        supply.value = await withLoading(t('loading', '加载中'), () => supplyStock(ouId))
      } catch (error) {
        return showError(error)
      }
      if (supply.value) return list.refresh()
    }
    if (!supply.value) return dialogs.alert(t('noSupplyStock', '场域没有设置备货仓'))
    const [{ id: ouStockId }, { id: returnStockId, stockName }, qty] = [supply.value, returnStock.value, sum(rows)]
    const unseenCount = Math.max(0, list.total.value - list.items.value.length - unlistedLines.value.length)
    const question = t('sureReturn', '退回 {0} 件到 {1}？', qty, stockName)
    if (
      !(await dialogs.confirm(
        unseenCount ? `${question}\n${t('othersStay', '还有 {0} 行商品没有显示，不会退回。', unseenCount)}` : question,
      ))
    )
      return
    const billId = await transfer({ ouId, outStockId: ouStockId, inStockId: returnStockId, goods: rows }, async () => {
      await retailPriceHandler(ouId, rows as never)
      return call.post<number>(
        'inventoryPort',
        'InvMoveInoutManagement/ConfirmWithdrawalWarehouse',
        returnBody({ ouId, ouStockId, returnStockId, lines: rows }),
      )
    })
    if (!billId) return load()
    changesByKey.clear()
    returnStock.value = undefined
    refreshSet()
    await stack.open(pageAddress('/pages/smartMachine/returnStockOrder/returnStockOrderDetail', { id: billId }))
  }

  return {
    t,
    ouId,
    supply,
    returnStock,
    search,
    list,
    lines,
    confirm,
    mayReturn: computed(() => !isHidden('Create')),
    total: computed(() => ({ all: sum([...lines.value, ...unlistedLines.value]), ticked: sum(tickedLines.value) })),
    change({ qty: _qty, checked: _checked, ...line }: Line, fields: Partial<Line>) {
      // Until the supply is known, these may be goods in a machine, so their changes only last as long as this list.
      changesByKey.set(line.key, { ...(supply.value && line), ...changesByKey.get(line.key), ...fields })
    },
    chooseStock: () => pick(stockRequest('returnStock', { OuIdList: [ouId], RouteName: 'returnStockOrder' })),
  }
}
