import { askSettings } from './ask'
import type { StoredValue } from './form/items'

/**
 * These requests have to be agreed on with the chain's settings service: only the sandbox has answered so far. If the ticks
 * of one setting are saved one by one, the service has to combine them. Otherwise only the last one is kept, and the page
 * says "保存成功".
 */

export interface ParaSetting {
  id: number
  /** 3: each shop has its own value; else it is the organisation's. */
  paraTypeId: number
  paraName: string
  remark?: string
}

export interface Change {
  id: number
  paraCode: string
  modifiedBy: string
  modifiedTime: string
}

/** The settings that an organisation can have. */
export const settingsOf = async (ouId: number) => (await askSettings<ParaSetting[] | null>('query', { ouId })) ?? []
/** The values of a setting in an organisation, as they are now. */
export const valuesOfOu = async (ouId: number, paraSettingsId: number) =>
  (await askSettings<StoredValue[] | null>('ou/config/query', { ouId, paraSettingsId })) ?? []
/** The changes of a setting, the last one first. */
export const changesOf = async (ouId: number, paraSettingsId: number) =>
  (await askSettings<Change[] | null>('log/query', { ouId, paraSettingsId })) ?? []
