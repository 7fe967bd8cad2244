import { call, ServerError } from '@/api'
import { zoneCode } from '../order'

/** The back end's refusal where none of the zones is frozen. */
const nothingFrozen = 101

/** Opens zones of an order on the back end. */
export async function thawZones(id: number, zones: string[], device: string) {
  const body = {
    operateId: 4,
    isFrozen: false,
    locationCode: '',
    isUnFrozenLocationCodes: zones.map((zone) => zoneCode(zone, device)),
    id,
  }
  try {
    await call.post('inventoryPort', 'InvStockcountManagement/OperateDtl', body)
  } catch (error) {
    if (!(error instanceof ServerError) || error.code !== nothingFrozen) throw error
  }
}
