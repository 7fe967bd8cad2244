import { computed, reactive, ref, watch } from 'vue'
import { call, ReportedError, showError, rowsFrom } from '@/api'
import { isRefusal } from '@/changes'
import type { ScanQuestion, ScanVerdict } from '@/bills/questions'
import { stored, toast, withLoading } from '@/platform'
import {
  changeOrderLines,
  pagesOfLines,
  quantityOf,
  type GoodsCheck,
  type LineChange,
  type Order,
  type Zones,
} from '@/stocktaking'

/** A line that the order's conditions leave out. */
export interface FailingLine {
  skuId: number
  barcode: string
  productName: string
  qty: number
}

/** The lines of a zone ('' for those outside): all of them in the question, the failing ones in the answer. */
export interface CheckGroup {
  id: number
  locationCode: string
  zoningName: string
  dtlList: FailingLine[]
}

/** A short timeout, so that a bad connection doesn't hold up the count. */
const briefly = { quiet: true, timeout: 10_000 }

/** A statement takes only so many values, on old devices fewer than a thousand. */
const maxValues = 500

function deletionOf({ locationCode, zoningName, dtlList }: CheckGroup): LineChange[] {
  const zone = locationCode || zoningName
  const skuIds = [...new Set(dtlList.map((line) => line.skuId))]
  return Array.from({ length: Math.ceil(skuIds.length / maxValues) }, (_, part) => ({
    remove: { skuId: skuIds.slice(part * maxValues, (part + 1) * maxValues), ...(zone && { locationCode: zone }) },
  }))
}

/** The goods that fit the orders which were opened last. Each may be a few hundred kilobytes long, and all are read at each start. */
const goodsOfOrders = stored<{ id: number; skuIds: number[] }[]>('goodsOfOrders', { in: 'large', until: 'signOut' })
const maxOrders = 3

/** Limits an order to the goods that its conditions allow. */
export function useGoodsCheck(order: Order, zones: Zones) {
  const { t } = order
  const kc0059Control = computed(
    () => !!order.header.productFilterJson && order.parameters.ready && order.parameters.values.KC0059 !== '0',
  )
  /** The goods that fit, as far as they are known. */
  const filterJsonDtl = ref(new Set<number>())
  const groups = ref<CheckGroup[]>([])

  async function loadGoods() {
    if (!kc0059Control.value || !order.id) return
    const { id } = order
    const knownOrders = goodsOfOrders.get() ?? []
    filterJsonDtl.value = new Set(knownOrders.find((one) => one.id === id)?.skuIds)
    const answer = await call.post<number[]>(
      'inventoryPort',
      'InvStockcountManagement/ProductFilterAllDtlSku',
      { id, ouId: order.header.ouId },
      briefly,
    )
    const skuIds = rowsFrom(answer).map(Number)
    goodsOfOrders.set([{ id, skuIds }, ...knownOrders.filter((one) => one.id !== id)].slice(0, maxOrders))
    filterJsonDtl.value = new Set(skuIds)
  }
  // Loads the goods while there is a network, since the count may begin where there is none.
  watch(
    () => [order.header, kc0059Control.value],
    () => void loadGoods().catch(() => {}),
  )

  async function fits({ skuId, barcode = '' }: ScanQuestion) {
    if (filterJsonDtl.value.has(Number(skuId))) return true
    const { productFilterJson } = order.header
    return call.post<boolean>(
      'inventoryPort',
      'PublicManagement/CheckSkuIdByFilters',
      { productFilterJson, skuId, barCode: barcode },
      briefly,
    )
  }

  async function groupOf(zone: string): Promise<CheckGroup> {
    const dtlList: FailingLine[] = []
    for await (const rows of pagesOfLines(order.header.billCode, zone)) {
      for (const { skuId, barcode, productName, firstQty } of rows) {
        dtlList.push({
          skuId: Number(skuId) || 0,
          barcode: barcode ?? '',
          productName: productName ?? '',
          qty: quantityOf(firstQty) ?? 0,
        })
      }
    }
    return { id: order.id, locationCode: zone, zoningName: zone, dtlList }
  }

  /** Whether the user has waited for the goods without an answer: the next zone then begins at once. */
  let isSilent = false

  return reactive({
    kc0059Control,
    /** The goods that the last check found; the sheet is open while there are any. */
    groups,

    async getFilterJsonDtl() {
      const loading = loadGoods()
      if (filterJsonDtl.value.size || isSilent) {
        loading.catch(() => {})
        return true
      }
      try {
        // A second tap meanwhile would open a second scan page above the first.
        await withLoading(t('loading', '加载中'), () => loading)
        return true
      } catch (error) {
        // Without a network the count goes on: the lines are checked before they are submitted.
        isSilent = !isRefusal(error)
        if (isSilent) return true
        toast((error as Error).message)
        return false
      }
    },

    async scanValidater(question: ScanQuestion): Promise<ScanVerdict | undefined> {
      if (!kc0059Control.value) return undefined
      const outsideVerdict = {
        isSuccess: false,
        failedMsg: t('skuOutside', 'SKU: {0} 不在商品条件范围内', question.skuCode),
      }
      try {
        return (await fits(question)) ? undefined : outsideVerdict
      } catch (error) {
        // Without a network, only the stored list can be checked. If there is none, the check before the submission finds such goods.
        if (error instanceof ReportedError) return filterJsonDtl.value.size ? outsideVerdict : undefined
        return { isSuccess: false, failedMsg: (error as Error).message }
      }
    },

    async maySubmit(zoneNames: string[]) {
      groups.value = []
      if (!kc0059Control.value) return true
      try {
        const reply = await withLoading(t('Checking2', '检查中'), async () => {
          const all: CheckGroup[] = []
          for (const zone of zoneNames) all.push(await groupOf(zone))
          return call.post<unknown>('inventoryPort', 'InvStockcountManagement/CheckProductFilterSkuIds', all)
        })
        groups.value = Array.isArray(reply) ? (reply as CheckGroup[]).filter((group) => group.dtlList?.length) : []
        return !groups.value.length
      } catch (error) {
        showError(error, t('BarcodeRangeCheckFailed', '条码范围检查失败'))
        return false
      }
    },

    /**
     * Deletes the failing lines from the count. Outside zones, the SKU is deleted from the whole order, otherwise only from
     * its zone.
     */
    async deleteFailing() {
      try {
        await withLoading(t('PendingDeletion', '删除中'), () =>
          changeOrderLines(order.header.billCode, groups.value.flatMap(deletionOf)),
        )
        await Promise.all([order.loadLines(), zones.loadZoneData()])
        groups.value = []
        return true
      } catch (error) {
        toast((error as Error).message)
        return false
      }
    },
  }) satisfies GoodsCheck
}

export type OpenGoodsCheck = ReturnType<typeof useGoodsCheck>
