import { call, type Text, type Translate } from '@/api'
import { toast } from '@/platform'
import type { Spec } from '@/reports/search'
import type { SelectRequest } from '@/select'

interface Property {
  propertyCode: string
  propertyName: string
  basPropertyValueList?: { id: number; propertyValueName: string }[] | null
}
type Value = { id: number; owner: string; name: string }

/** Without the season, which has a separate filter. */
export async function propertyValues(): Promise<Value[]> {
  const { items } = await call.get<{ items?: Property[] | null }>(
    'basicPort',
    'PropertyManagement/GetListPropertyAndValue',
    {
      ...{ propertyId: '', propertyCode: '', propertyName: '', controlType: 1, status: 1 },
      ...{ SkipCount: 0, MaxResultCount: 999 },
    },
  )
  return (items ?? [])
    .filter(({ propertyCode }) => propertyCode !== 'Season')
    .flatMap(({ propertyName, basPropertyValueList }) =>
      (basPropertyValueList ?? []).map(({ id, propertyValueName }) => ({
        id,
        owner: propertyName,
        name: propertyValueName,
      })),
    )
}

/** The values of all specifications but colour and size, which have filters of their own. */
export async function specValues(): Promise<Value[]> {
  const tree = await call.get<{ children?: Spec[] | null }[] | null>('basicPort', 'SpecManagement/GetSpecTree')
  const others = (tree ?? []).flatMap(({ children }) => children ?? []).filter(({ specCode }) => !isOwnRow(specCode))
  const values = await Promise.all(
    others.map(async ({ id, specName }) => {
      const { items } = await call.get<{ items?: { id: number; specValueName: string }[] | null }>(
        'basicPort',
        'SpecValueManagement/GetSpecId',
        { SpecId: id, SkipCount: 0, MaxResultCount: 999 },
      )
      return (items ?? []).map((value) => ({ id: value.id, owner: specName, name: value.specValueName }))
    }),
  )
  return values.flat()
}
const isOwnRow = (specCode: string) => /^(color|size)$/i.test(specCode)

/** Lets the user choose several values, each shown with the property that it belongs to. */
export async function valuesRequest(
  key: string,
  label: Text,
  t: Translate,
  load: () => Promise<Value[]>,
): Promise<SelectRequest | undefined> {
  const options = await load()
  if (!options.length) return void toast(t('nothingToChoose', '没有可选的{0}', t(...label)))
  return {
    key,
    title: t('PleaseSelect1', '请选择{0}', t(...label)),
    multiple: true,
    leftProp: 'owner',
    rightProp: 'name',
    queryKey: 'name',
    options,
  }
}
