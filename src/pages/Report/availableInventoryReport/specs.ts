/*
 * Supplies the colour and size filters of the stock report. The tree of specs is asked for at
 * once, the values of a spec only when its filter is first opened. The returned specs object is
 * filled later, so callers must read its fields when they need them.
 */
import { call, showError, type Text } from '@/api'
import type { PickFilter } from '@/lists'
import { toast } from '@/platform'
import type { Chosen } from './question'

/** A chosen colour or size: its code, and the name by which rows know it. */
export interface SpecChoice {
  value: string
  code: string
  displayValue: string
}
interface Spec {
  id: number
  specCode: string
  specName: string
}
interface SpecValue {
  specValueCode: string
  specValueName: string
}

/** Colours and sizes to choose from. Whoever can't read them searches without. */
export function useSpecs() {
  const specs: { colour?: Spec; size?: Spec } = {}
  const values = new Map<number, Promise<SpecValue[]>>()
  // A failure is shown and swallowed here, so awaiting known does not throw; the specs then stay
  // unset.
  const known = call.get<{ children?: Spec[] | null }[] | null>('basicPort', 'SpecManagement/GetSpecTree').then((tree) => {
    // Only the children of the top nodes are looked at, and nodes without children count as empty.
    for (const spec of (tree ?? []).flatMap(({ children }) => children ?? [])) {
      if (/^[Cc]olor$/.test(spec.specCode)) specs.colour = spec
      if (/^[Ss]ize$/.test(spec.specCode)) specs.size = spec
    }
  }).catch(showError)

  function valuesOf({ id }: Spec) {
    // The promise itself is kept, so two openings in a row share one request.
    const asked = values.get(id) ?? call.get<{ items?: SpecValue[] | null }>('basicPort', 'SpecValueManagement/GetSpecId', { SpecId: id, SkipCount: 0, MaxResultCount: 999 }).then(({ items }) => items ?? [])
    values.set(id, asked)
    // A failed request is forgotten and the next opening asks again; the caller still gets the
    // rejection.
    asked.catch(() => values.delete(id))
    return asked
  }

  const filter = (name: 'colour' | 'size', label: Text, ids: 'colours' | 'sizes', names: 'colourNames' | 'sizeNames'): PickFilter<Chosen> => ({
    kind: 'pick', key: name, label, names,
    async request(chosen, { t }) {
      // The filter may be opened before the tree has arrived.
      await known
      const spec = specs[name]
      if (!spec) return void toast(t('noSpecs', '{0}暂时不能选择', t(...label)))
      try {
        return {
          key: name, title: t('PleaseSelect1', '请选择{0}', t(...label)), multiple: true, selectKey: 'specValueCode', leftProp: 'specValueCode', rightProp: 'specValueName', queryKey: 'specValueName', options: (await valuesOf(spec)) as object[] as Record<string, unknown>[],
          ticked: chosen[ids].map(({ value, displayValue }) => ({ specValueCode: value, specValueName: displayValue })),
        }
      } catch (error) {
        showError(error)
      }
    },
    take(rows) {
      // The code serves as both value and code. Two rows named 红 and 蓝 give the names 红、蓝.
      const choices = (rows as object[] as SpecValue[]).map(({ specValueCode, specValueName }) => ({ value: specValueCode, code: specValueCode, displayValue: specValueName }))
      return { [ids]: choices, [names]: choices.map(({ displayValue }) => displayValue).join('、') }
    },
  })
  return { specs, filters: [filter('colour', ['Colour', '颜色'], 'colours', 'colourNames'), filter('size', ['goodsSize', '尺码'], 'sizes', 'sizeNames')] }
}
