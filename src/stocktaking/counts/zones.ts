import { serverTime } from '@/common'
import { deleteInformation, modifyInformation } from '@/localdb'
import { kept } from '@/store'
import { changeOrderLines } from './orderLines'

/** Sets whether these zones take part in the next submission. */
export const chooseZones = (billCode: string, zones: string[], selected: boolean) =>
  modifyInformation('stocktakingZoneRecord', { selected: selected ? 1 : 0 }, { billCode, locationCode: zones })

/** Forgets a zone with all that was counted in it. */
export async function forgetZone(billCode: string, locationCode: string) {
  await changeOrderLines(billCode, [{ remove: { locationCode } }])
  await deleteInformation('stocktakingZoneRecord', { billCode, locationCode })
  await deleteInformation('stocktakingSentLine', { billCode, locationCode })
}

/** Opens frozen zones for further counting. */
export async function openZones(billCode: string, zones: string[]) {
  const where = { billCode, locationCode: zones }
  const lockFields = {
    firstLockingStatus: 0,
    firstLockingPersonnel: kept.userName.get() ?? '',
    firstLockingTime: serverTime().toISOString(),
  }
  await modifyInformation('stocktakingDetail', lockFields, where)
  await modifyInformation('stocktakingZoneRecord', { frozen: 0 }, where)
}
