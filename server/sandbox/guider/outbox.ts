import type { World } from '../world'
import type { Customer } from './customers'

/** A message to many customers, with its receivers. */
export interface MassMessage {
  id: number
  employeeId: number
  customers: Customer[]
  /** The message as it was sent. */
  msgInfo: {
    contentTypeId?: number
    contentKeyId?: string | number
    contentKeyExt?: string | number
    contentKeyValue: string
    data: string
  }
  time: string
}
/** All mass messages of the guides, the oldest first. */
export const outbox = (world: World) => world.keep('massMessages', (): MassMessage[] => [])
