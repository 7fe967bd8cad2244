import { call, forgetAtSignIn, showError } from '@/api'

export interface Option {
  itemValue: number | string
  itemName: string
}

const areas = new Map<string, Option[]>()
const undivided = new Set<string>()
forgetAtSignIn(areas, undivided)

/** Whether an area is known to have none below it: a city may do without districts. */
export const isUndivided = (areaName: string) => undivided.has(areaName)

/**
 * The areas below one, or with only the organisation those of the first level. Asked once, until somebody signs in. `nameField` is
 * what master data and the store terminal call the name of the one above.
 */
export async function getListByAdAreaId(
  { nodeId = '' as number | string, parentName = '', ouId = '' as number | string } = {},
  nameField: 'parentName' | 'ParentName' = 'parentName',
) {
  const key = [nodeId, parentName, ouId].join('-')
  const known = areas.get(key)
  if (known) return known
  try {
    const found = await call.get<{ id: number; areaName: string }[]>(
      'basicPort',
      'AdAreaManagement/GetListByAdAreaId',
      { nodeId, [nameField]: parentName, ouId },
    )
    const options = found.map((area) => ({ itemValue: area.id, itemName: area.areaName }))
    areas.set(key, options)
    if (parentName && !options.length) undivided.add(parentName)
    return options
  } catch (error) {
    showError(error)
    throw error
  }
}
