import { call, serviceUrl, showError, type Text, type Translate } from '@/api'
import { toast } from '@/platform'
import type { SelectRequest, SelectRow } from '@/select'

export interface Spec {
  id: number
  specCode: string
  specName: string
}
type SpecName = 'colour' | 'size'

/** The chain's names for colour and size, and their values. Users who can't load them search without. */
export function useSpecs() {
  const specs: Partial<Record<SpecName, Spec>> = {}
  const valuesBySpec = new Map<number, Promise<SelectRow[]>>()
  const specsRequest = call
    .get<{ children?: Spec[] | null }[] | null>('basicPort', 'SpecManagement/GetSpecTree')
    .then((tree) => {
      for (const spec of (tree ?? []).flatMap(({ children }) => children ?? [])) {
        if (/^[Cc]olor$/.test(spec.specCode)) specs.colour = spec
        if (/^[Ss]ize$/.test(spec.specCode)) specs.size = spec
      }
    })
    .catch(showError)

  function valuesOf({ id }: Spec) {
    const valuesRequest =
      valuesBySpec.get(id) ??
      call
        .get<{ items?: SelectRow[] | null }>('basicPort', 'SpecValueManagement/GetSpecId', {
          SpecId: id,
          SkipCount: 0,
          MaxResultCount: 999,
        })
        .then(({ items }) => items ?? [])
    valuesBySpec.set(id, valuesRequest)
    valuesRequest.catch(() => valuesBySpec.delete(id))
    return valuesRequest
  }
  async function findSpec(name: SpecName, label: Text, t: Translate) {
    await specsRequest
    return specs[name] ?? void toast(t('noSpecs', '{0}暂时不能选择', t(...label)))
  }
  return {
    specs,
    /** The names of all colours or sizes by their codes: none where they can't be loaded. */
    async namesOf(name: SpecName) {
      await specsRequest
      const rows = specs[name] ? await valuesOf(specs[name]).catch(() => []) : []
      return new Map(rows.map(({ specValueCode, specValueName }) => [specValueCode, specValueName]))
    },
    /** Lets the user tick some values, which are identified by their codes. */
    async requestOfGoods(name: SpecName, label: Text, t: Translate): Promise<SelectRequest | undefined> {
      const spec = await findSpec(name, label, t)
      return (
        spec && {
          key: name,
          title: t('PleaseSelect1', '请选择{0}', t(...label)),
          type: 'get',
          url: serviceUrl('basicPort', 'SpecValueManagement/GetProductSpecValue'),
          queryKey: 'SearchKey',
          multiple: true,
          selectKey: 'specValueCode',
          leftProp: 'specValueCode',
          rightProp: 'specValueName',
          params: { SearchKey: '', SpecId: spec.id },
        }
      )
    },
    /** Lets the user tick some colours or sizes, identified by the given field. */
    async request(
      name: SpecName,
      label: Text,
      t: Translate,
      selectKey: string,
      ticked?: SelectRow[],
    ): Promise<SelectRequest | undefined> {
      const spec = await findSpec(name, label, t)
      if (!spec) return
      try {
        return {
          key: name,
          title: t('PleaseSelect1', '请选择{0}', t(...label)),
          multiple: true,
          selectKey,
          leftProp: 'specValueCode',
          rightProp: 'specValueName',
          queryKey: 'specValueName',
          options: await valuesOf(spec),
          ...(ticked && { ticked }),
        }
      } catch (error) {
        showError(error)
      }
    },
  }
}
