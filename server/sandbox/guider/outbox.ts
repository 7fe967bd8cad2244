import type { World } from '../world'
import type { Customer } from './customers'

/** One message to many: who got what. */
export interface MassMessage {
  id: number
  employeeId: number
  customers: Customer[]
  /** As it came. */
  msgInfo: {
    contentTypeId?: number
    contentKeyId?: string | number
    contentKeyExt?: string | number
    contentKeyValue: string
    data: string
  }
  time: string
}
/** All that the guides have sent, the oldest first. */
export const outbox = (world: World) => world.keep('massMessages', (): MassMessage[] => [])
