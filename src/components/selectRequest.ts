import { storage } from '@/platform'
export type { SelectRequest, SelectRow, TreeSelectRequest } from './keys'

export interface TreeChoice<Row = Record<string, unknown>> {
  key: string | number
  name: string
  /** The row as the service gave it; one of several comes without the rows below it. */
  source: Row
}
storage.place('session', 'selectSetting', 'selectResult')
