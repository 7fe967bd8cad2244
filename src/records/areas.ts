import { call, forgetAtSignIn, showError } from '@/api'
import type { AreasOf } from './rows'

export interface Option {
  itemValue: number | string
  itemName: string
}

const areas = new Map<string, Option[]>()
const undivided = new Set<string>()
forgetAtSignIn(areas, undivided)

/** Whether it is known that an area has no areas below it, like some cities without districts. */
export const isUndivided = (areaName: string) => undivided.has(areaName)

/**
 * The areas below a given area, or those of the first level when only the organisation is given. Cached until the next
 * sign-in. `nameField` is the field for the parent's name in master data and the store terminal.
 */
export async function getListByAdAreaId(
  { nodeId = '' as number | string, parentName = '', ouId = '' as number | string } = {},
  nameField: 'parentName' | 'ParentName' = 'parentName',
) {
  const key = [nodeId, parentName, ouId].join('-')
  const known = areas.get(key)
  if (known) return known
  try {
    const areaRows = await call.get<{ id: number; areaName: string }[] | null>(
      'basicPort',
      'AdAreaManagement/GetListByAdAreaId',
      { nodeId, [nameField]: parentName, ouId },
    )
    const options = (areaRows ?? []).map((area) => ({ itemValue: area.id, itemName: area.areaName }))
    areas.set(key, options)
    if (parentName && !options.length) undivided.add(parentName)
    return options
  } catch (error) {
    showError(error)
    throw error
  }
}

/** The areas that an organisation has, level by level. */
export const areasOfOu =
  (ouId: number | ''): AreasOf =>
  async (nodeId, parentName) =>
    (await getListByAdAreaId({ nodeId, parentName, ouId })).map(({ itemValue, itemName }) => ({
      id: Number(itemValue),
      areaName: itemName,
    }))
