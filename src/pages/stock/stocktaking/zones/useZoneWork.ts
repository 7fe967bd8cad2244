import { computed, reactive } from 'vue'
import { call, reasonOf, ServerError, showError, type Text } from '@/api'
import { patch, thousandFilter } from '@/common'
import { dialogs, toast, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import {
  chooseZones,
  ensureZoneRecord,
  forgetZone,
  openZones,
  thawZones,
  withoutDevice,
  zoneCode,
  type GoodsCheck,
  type Order,
  type Sending,
  type ZoneRow,
  type Zones,
} from '@/stocktaking'
import type { Counting } from '../order/useOrderCounting'
import { closedBecause, zoneNameFault, zoneScan } from './zoneRules'

/** The back end's refusal of a zone that was frozen at the office. */
const frozenAtOffice = 103

/** The work with zones: they are made, chosen, opened for counting, deleted and thawed. */
export function useZoneWork(order: Order, zones: Zones, check: GoodsCheck, counting: Counting, sending: Sending) {
  const { t } = order
  const billCode = () => order.header.billCode
  // Stores the device's id early. A browser that is killed forgets what it has just stored, and a device with a new id would
  // send its zones twice.
  void deviceId()

  /** Shows the refusal, if there is one. Returns whether there is none. */
  function isFine(refusal: Text | undefined) {
    if (refusal) toast(t(...refusal))
    return !refusal
  }
  const isSaved = () => isFine(order.id && !order.isModify ? undefined : ['pleaseSaveFirst', '请先保存!'])

  /** Changes the device's tables, and shows the result. */
  async function change(run: () => Promise<unknown>) {
    try {
      await run()
      return true
    } catch (error) {
      showError(error)
      return false
    } finally {
      await zones.loadZoneData()
    }
  }

  /** Asks the back end about zones, which it knows by name and device. */
  async function ask(run: (device: string) => Promise<unknown>) {
    const device = await deviceId()
    try {
      await run(device)
      return true
    } catch (error) {
      if (!(error instanceof ServerError)) showError(error)
      else if (error.code === frozenAtOffice) toast(t('stocktakingOrder8', 'PC端已冻结，请到PC端解冻！'))
      else toast(withoutDevice(error.message, device))
      return false
    }
  }

  /** The typed name, if a zone can have it. */
  function newName() {
    const name = work.inputZoneValue.trim()
    return isFine(zoneNameFault(name, zones.rows)) ? name : undefined
  }

  async function openForCounting(zone: Pick<ZoneRow, 'locationCode' | 'frozen'>, entry: 'scan' | 'addDtl' | 'rfid') {
    const closed = closedBecause(order, zone)
    // The scan page shows the contents of a closed zone, and refuses each code.
    if (entry !== 'scan' && !isFine(closed)) return
    work.isNaming = false
    order.currentZoneName = zone.locationCode
    if (entry === 'addDtl') await counting.openAddDetail(zone.locationCode)
    else if (entry === 'rfid') await counting.handleRfidScan({ isZoning: true })
    else if (await check.getFilterJsonDtl()) {
      await counting.openScanPage({
        ...zoneScan(order, zone.locationCode),
        // The title says in which zone the user counts.
        title: `${t('StockCountList', '盘点单')} ${zone.locationCode}`,
        batchConfig: counting.batchSetting(),
        disabled: !!closed,
        disabledPlaceholder: closed && t(...closed),
      })
    }
  }

  const work = reactive({
    /** The sheet that asks for a new zone's name is open. */
    isNaming: false,
    inputZoneValue: '',
    /** The zone that is shown large: the one last touched, else the newest that is open. */
    current: computed(
      () =>
        zones.rows.find((zone) => zone.locationCode === order.currentZoneName) ??
        zones.rows.find((zone) => !zone.frozen) ??
        zones.rows[0],
    ),
    selected: computed(() => zones.rows.filter((zone) => zone.selected)),

    startNaming: () => void (isSaved() && patch(work, { isNaming: true, inputZoneValue: '' })),

    /** Makes the named zone without counting in it yet. */
    async popupAddSelectionConfirm() {
      const name = newName()?.toUpperCase()
      if (!name) return
      try {
        await ensureZoneRecord(billCode(), name)
        patch(work, { isNaming: false })
        order.currentZoneName = name
      } catch (error) {
        toast(`${t('AddZoneFailed', '新增分区失败')}: ${reasonOf(error)}`)
      }
      await zones.loadZoneData()
    },

    /** Counts in a zone, or in the one that is being named: it is made with its first line. */
    async handleZoneAdd(entry: 'scan' | 'addDtl' | 'rfid', zone?: ZoneRow) {
      if (!isSaved()) return
      const locationCode = zone?.locationCode ?? newName()
      if (locationCode) await openForCounting(zone ?? { locationCode, frozen: false }, entry)
    },

    /** Chooses these zones for the next submission, or leaves them out. */
    async zoneRecordChange(rows: readonly ZoneRow[], on: boolean) {
      const locationCode = rows.map((zone) => zone.locationCode)
      await change(() => chooseZones(billCode(), locationCode, on))
    },

    async delZone(zone: ZoneRow) {
      const { locationCode } = zone
      if (!isFine(zone.frozen ? ['PartitionFrozen', '分区已冻结'] : undefined)) return
      // The unsent pages of a submission would bring the zone back.
      if (
        !isFine(
          sending.isLeft(locationCode)
            ? ['zoneHalfSent', '分区 {0} 的提交中断了，请先点“继续”完成提交，再删除', locationCode]
            : undefined,
        )
      )
        return
      const counted = zone.qty ? `${locationCode} · ${thousandFilter(zone.qty)} ${t('piece', '件')}\n` : ''
      if (!(await dialogs.destroy(counted + t('SureDeletePartition', '确认删除分区？'), t('Delete', '删除')))) return
      await withLoading(t('PendingDeletion', '删除中'), async () => {
        const isGone = await ask((device) =>
          call.post('inventoryPort', 'InvStockcountManagement/AppZoningDelete', {
            stockcountId: Number(order.id),
            locationCode: zoneCode(locationCode, device),
          }),
        )
        if (!isGone) return
        if (order.currentZoneName === locationCode) order.currentZoneName = ''
        await change(() => forgetZone(billCode(), locationCode))
      })
    },

    async handleThaw(rows: readonly ZoneRow[]) {
      if (!isFine(rows.length ? undefined : ['PleaseCheckThePartition', '请勾选分区'])) return
      const locationCode = rows.map((zone) => zone.locationCode)
      await withLoading(t('loading', '加载中'), async () => {
        if (!(await ask((device) => thawZones(order.id, locationCode, device)))) return
        if (await change(() => openZones(billCode(), locationCode))) toast(t('ThawingSuccessful', '解冻成功'))
      })
    },
  })
  return work
}

export type ZoneWork = ReturnType<typeof useZoneWork>
