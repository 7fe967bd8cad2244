import { computed, reactive, ref, shallowRef } from 'vue'
import { call, reasonOf, rowsFrom, ServerError, showError, type Translate } from '@/api'
import { useTyped } from '@/changes'
import { patch } from '@/common'
import { blockedBy } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { useScanner } from '@/scan'
import { usePicks } from '@/select'
import { trees } from '@/masterData'
import { kept } from '@/store'
import { appendScannedBills, isSameItem, asPrintItem, type Labelled, type PrintItem } from './items'
import { billsTypeArr, goodsSource, scanSource } from './sources'

interface Search {
  source: number
  /** The field that is searched for the text. */
  field: 'barCode' | 'productCode' | 'productName'
  text: string
  ouId: number | ''
  sorting: string
}
type Found = { items?: Labelled[] | null; totalCount: number } | null
const pageSize = 10

/** Returns a function that requests some goods of a bill, or some that match the search in the archive. */
function makeRequest({ source, field, text, ouId, sorting }: Search) {
  const { lines } = billsTypeArr.find(({ itemValue }) => itemValue === source)!
  if (lines) {
    return (SkipCount: number, MaxResultCount: number) =>
      call.post<Found>(...lines, {
        MaxResultCount,
        SkipCount,
        billCode: text.trim(),
        billType: source,
        productCode: '',
        productName: '',
      })
  }
  const queryParams = {
    searchKey: '',
    isContansMainPicture: true,
    isContainsProperty: true,
    productCode: '',
    productName: '',
    ouId,
    IsContainsSpecValueDtl: true,
    sorting,
    [field]: text.trim(),
  }
  return (SkipCount: number, MaxResultCount: number) =>
    call.post<Found>('basicPort', 'SkuManagement/GetProductDetail', { ...queryParams, SkipCount, MaxResultCount })
}

async function scanCode(skuCode: string, outOuId: number | '') {
  const result = await call.post<Labelled | Labelled[] | { items: Labelled[] } | null>(
    'basicPort',
    'SkuManagement/ScanCode',
    { skuCode, outOuId, qty: 1 },
  )
  if (!result || Array.isArray(result)) return result ?? []
  return Array.isArray(result.items) ? result.items : [result as Labelled]
}

/** Loads scanned goods again, with their present data. An error names the goods that it is about. */
async function scanAgain({ scannedCode, barcode, productName }: Labelled, ouId: number | '') {
  try {
    return await scanCode(scannedCode ?? barcode ?? '', ouId)
  } catch (error) {
    throw error instanceof ServerError ? new ServerError(`${productName}：${reasonOf(error)}`, error.details) : error
  }
}

/** The goods that get labels, from the archive, from a bill, or scanned one by one. */
export function useLabelItems(t: Translate) {
  const { query } = usePage()
  const initialProductCode = query.text('productCode')
  const state = reactive<Search & { ouIdName: string }>({
    source: goodsSource.itemValue,
    field: initialProductCode ? 'productCode' : 'barCode',
    text: initialProductCode,
    ouId: query.number('ouId') || Number(kept.ouId.get()) || '',
    ouIdName: query.text('ouName') || (kept.ouName.get() ?? ''),
    sorting: '',
  })
  const bills = ref<PrintItem[]>([])
  const totalCount = ref(0)
  const isLoading = ref(false)
  /** Why the last request found nothing: it had no answer, or was refused. */
  const failed = shallowRef<unknown>()
  /** The request whose rows are shown: further rows are requested with the same parameters. */
  const currentRequest = shallowRef<(skip: number, take: number) => Promise<Found>>()
  const selectTypeObj = computed(() => billsTypeArr.find(({ itemValue }) => itemValue === state.source)!)

  let lastLoad: Promise<void> | undefined
  async function load(rowCount: number) {
    const request = currentRequest.value
    if (!request) return
    isLoading.value = true
    failed.value = undefined
    try {
      const reply = await request(bills.value.length, rowCount)
      if (request !== currentRequest.value) return
      bills.value = [...bills.value, ...rowsFrom(reply).map((item) => asPrintItem(item))]
      totalCount.value = reply?.totalCount ?? 0
    } catch (error) {
      if (request !== currentRequest.value) return
      // Whoever mistyped a bill's number types it again: neither another try nor a way out helps.
      if (!blockedBy(error, t)) failed.value = error
      showError(error)
    } finally {
      if (request === currentRequest.value) isLoading.value = false
    }
  }

  const loadData = () => (isLoading.value ? lastLoad : (lastLoad = load(pageSize)))

  /** Searches the chosen source. Without a search text nothing is requested, since the archive is never listed whole. */
  async function searchSimple() {
    const isEmpty = !state.text.trim()
    if (isEmpty && selectTypeObj.value.lines) return toast(t('BillCodeTips', '单号必填'))
    bills.value = []
    totalCount.value = 0
    isLoading.value = false
    failed.value = undefined
    currentRequest.value = isEmpty ? undefined : makeRequest({ ...state })
    await loadData()
  }

  const scanner = useScanner<Labelled[] | undefined>(
    ({ code }, scannedGoods) => {
      if (!scannedGoods) {
        patch(state, { field: 'barCode', text: code })
        return searchSimple()
      }
      if (!scannedGoods.length) throw new ServerError(t('notData', '暂无数据'))
      bills.value = appendScannedBills(
        bills.value,
        scannedGoods.map((item) => ({ ...item, scannedCode: code })),
      )
      totalCount.value = bills.value.length
      state.text = ''
    },
    {
      // Goods are scanned one after another; for a search the camera closes, since the page below it shows the results.
      get cameraPause() {
        return state.source === scanSource.itemValue ? 2000 : 'close'
      },
      lookUp: async ({ code }) => (state.source === scanSource.itemValue ? scanCode(code, state.ouId) : undefined),
    },
  )

  /** Changes the source and empties the list, since items belong to the source that they came from. */
  function choose(source: number) {
    patch(state, { source, text: '' })
    bills.value = []
    totalCount.value = 0
    currentRequest.value = undefined
    isLoading.value = false
    failed.value = undefined
  }

  const { pickInTree } = usePicks({
    outOu([chosen]) {
      const isSame = Number(chosen.key) === Number(state.ouId)
      Object.assign(state, { ouId: Number(chosen.key), ouIdName: chosen.name })
      if (currentRequest.value && !isSame) return searchSimple()
    },
  })

  /** Scanned goods are stored so that they survive a reload, since they are on no other list. */
  const typed = useTyped({
    about: 'address',
    held: () => (state.source === scanSource.itemValue && bills.value.length ? bills.value : undefined),
    question: false,
    t,
  })
  void typed.resume().then((storedItems) => {
    if (!storedItems) {
      if (initialProductCode) void searchSimple()
      return
    }
    choose(scanSource.itemValue)
    bills.value = storedItems
    totalCount.value = storedItems.length
  })

  const selectionArr = computed(() => bills.value.filter(({ checked }) => checked))
  /** Reads the ticked goods again: a label with yesterday's price would hang in the shop. */
  async function renew() {
    const freshGoods = currentRequest.value
      ? rowsFrom(await currentRequest.value(0, bills.value.length))
      : (await Promise.all(selectionArr.value.map((item) => scanAgain(item, state.ouId)))).flat()
    for (const item of selectionArr.value) {
      const { checked, printNum } = item
      patch(
        item,
        freshGoods.find((other) => isSameItem(other, item)),
        { checked, printNum },
      )
    }
  }

  /** An item that is ticked again after printing is printed once more, with the quantity that it has. */
  const tick = (item: PrintItem, checked: boolean) => patch(item, { checked, isPrinted: !checked && item.isPrinted })

  const isChecKAll = computed(
    () => !!bills.value.length && bills.value.length >= totalCount.value && bills.value.every(({ checked }) => checked),
  )

  return {
    state,
    bills,
    totalCount,
    isLoading,
    failed,
    selectTypeObj,
    isChecKAll,
    choose,
    loadData,
    openScan: scanner.initNativeScan,
    isScanMode: computed(() => state.source === scanSource.itemValue),
    selectionArr,
    renew,
    search(text: string) {
      if (state.source !== scanSource.itemValue) return searchSimple()
      return text.trim() ? scanner.pushScanCode(text) : toast(t('Bar_code_required', '请先扫码'))
    },
    sort(sorting: string) {
      state.sorting = sorting
      if (currentRequest.value) return searchSimple()
    },
    chooseOu: () =>
      pickInTree({
        ...trees.organisations({ ouType: 2 }),
        key: 'outOu',
        title: t('selectOuTips', '选组织'),
        multiple: false,
      }),
    check(item: PrintItem, checked: boolean) {
      for (const other of bills.value) if (other === item || isSameItem(other, item)) tick(other, checked)
    },
    /** "All" includes the rows that haven't been loaded yet. */
    async checkAll() {
      const checked = !isChecKAll.value
      if (checked && totalCount.value > bills.value.length) {
        await withLoading(t('loading', '数据加载中...'), async () => {
          if (isLoading.value) await lastLoad
          await load(totalCount.value - bills.value.length)
        })
        // The request has failed, and the user has seen why.
        if (bills.value.length < totalCount.value) return
      }
      for (const item of bills.value) tick(item, checked)
    },
  }
}
export type LabelItems = ReturnType<typeof useLabelItems>
