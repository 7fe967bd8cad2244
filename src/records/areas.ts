import { call, showError } from '@/api'

export interface Option {
  itemValue: number | string
  itemName: string
}

const areas = new Map<string, Option[]>()

/** The areas below one, or with only the organisation those of the first level. Kept as long as the app runs. */
export async function getListByAdAreaId({
  nodeId = '' as number | string,
  parentName = '',
  ouId = '' as number | string,
} = {}) {
  const key = [nodeId, parentName, ouId].join('-')
  const known = areas.get(key)
  if (known) return known
  try {
    const found = await call.get<{ id: number; areaName: string }[]>(
      'basicPort',
      'AdAreaManagement/GetListByAdAreaId',
      { nodeId, parentName, ouId },
    )
    const options = found.map((area) => ({ itemValue: area.id, itemName: area.areaName }))
    areas.set(key, options)
    return options
  } catch (error) {
    showError(error)
    throw error
  }
}
