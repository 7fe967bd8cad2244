import { parameters } from '../engine/parameters'
import type { World } from '../world'

interface Entry {
  paraCode: string
  paraValue: string
  /** Replaces the value between two times. */
  tempPara: string
  effectivestart: string
  effectiveend: string
  paraConfigValues: { paraValue: string }[]
  paraTmpconfigValues: { paraValue: string }[]
}

/** During last week's sale these shops could sell beyond their stock. */
const lastWeek: Record<string, Partial<Entry>> = {
  SD0010: {
    tempPara: '1',
    effectivestart: new Date(Date.now() - 9 * 86_400_000).toISOString(),
    effectiveend: new Date(Date.now() - 2 * 86_400_000).toISOString(),
  },
}

/** The settings in the form that tills receive. */
export function tillParameters(world: World): Record<string, Entry> {
  const all = Object.entries(parameters(world))
  return Object.fromEntries(
    all.map(([paraCode, value]) => {
      const values = [value].flat().map((paraValue) => ({ paraValue }))
      const entry: Entry = {
        paraCode,
        paraValue: values.map((one) => one.paraValue).join(','),
        tempPara: '',
        effectivestart: '',
        effectiveend: '',
        paraConfigValues: values,
        paraTmpconfigValues: [],
      }
      return [paraCode, { ...entry, ...lastWeek[paraCode] }]
    }),
  )
}
