import { computed, reactive, ref } from 'vue'
import { selectInformation } from '@/localdb'
import { zoneTotals } from '../counts/orderLines'
import type { ZoneRow, Zones } from '../interfaces'
import type { Order } from '../order'

/** The zones of an order: what each has, and which take part in the next submission. */
export function useZones(order: Order): Zones {
  const rows = ref<ZoneRow[]>([])
  const isRead = ref(false)

  async function loadZoneData() {
    const { billCode } = order.header
    if (!billCode) return void (rows.value = [])
    try {
      const [records, totals] = await Promise.all([
        selectInformation('stocktakingZoneRecord', { billCode }),
        zoneTotals(billCode),
      ])
      const totalsByZone = new Map(totals.map((total) => [total.locationCode, total]))
      rows.value = records.reverse().map(({ locationCode, selected, frozen }) => ({
        lines: 0,
        skus: 0,
        qty: 0,
        ...totalsByZone.get(locationCode),
        locationCode,
        selected: !!selected,
        frozen: !!frozen,
      }))
    } catch (error) {
      order.dtlLoadErrorHandler(error, 'loadZoneData')
    } finally {
      isRead.value = true
    }
  }
  return reactive({
    rows,
    isRead,
    totalQty: computed(() => rows.value.reduce((sum, row) => sum + row.qty, 0)),
    loadZoneData,
  })
}
