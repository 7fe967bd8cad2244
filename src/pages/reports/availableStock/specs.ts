import type { Text } from '@/api'
import type { PickFilter } from '@/lists'
import { useSpecs } from '@/reports/search'
import type { Chosen } from './question'

/** A chosen colour or size: its code, and the name by which rows know it. */
export interface SpecChoice {
  value: string
  code: string
  displayValue: string
}

/** Colours and sizes to narrow the goods by. */
export function useSpecFilters() {
  const { specs, request, namesOf } = useSpecs()
  const filter = (
    name: 'colour' | 'size',
    label: Text,
    ids: 'colours' | 'sizes',
    names: 'colourNames' | 'sizeNames',
  ): PickFilter<Chosen> => ({
    kind: 'pick',
    key: name,
    label,
    ids,
    names,
    request: (chosen, { t }) =>
      request(
        name,
        label,
        t,
        'specValueCode',
        chosen[ids].map(({ value, displayValue }) => ({ specValueCode: value, specValueName: displayValue })),
      ),
    take(rows) {
      const choices = rows.map(({ specValueCode, specValueName }) => ({
        value: String(specValueCode),
        code: String(specValueCode),
        displayValue: String(specValueName),
      }))
      return { [ids]: choices, [names]: choices.map(({ displayValue }) => displayValue).join('、') }
    },
  })
  return {
    specs,
    namesOf,
    filters: [
      filter('colour', ['Colour', '颜色'], 'colours', 'colourNames'),
      filter('size', ['goodsSize', '尺码'], 'sizes', 'sizeNames'),
    ],
  }
}
