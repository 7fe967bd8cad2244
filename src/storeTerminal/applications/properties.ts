import { call, rowsFrom, type Text } from '@/api'
import { headingRow } from '@/masterData'
import { gatherProperties, propertyRows, spreadProperties, type PropertyDefinition, type RecordRow } from '@/records'
import { stored } from '@/platform'

export interface PropertyValue {
  propertyId: number
  propertyCode?: string
  propertyValueCode?: unknown
  propertyValueName?: unknown
  id?: number
  [field: string]: unknown
}

/** The owners of properties: shops and customers. */
export const propertyOwners = {
  shop: { dateType: 1, groups: 'BAS_PropertyGroup_shop', ownerField: 'shopReqId' },
  customer: { dateType: 4, groups: 'BAS_PropertyGroup_cust', ownerField: 'custReqId' },
}
export type ProType = keyof typeof propertyOwners

/** The values for the page of properties: the application's own, and those that a new shop takes from its customer. */
export const reqPropertys = stored<{ data: PropertyValue[]; contactPropertyCust?: PropertyValue[] }>(
  'storeReqPropertys',
  { in: 'session', until: 'signOut' },
)
/** The values that the page of properties returns, separately for each kind of application. */
export const editedPropertys = {
  shop: stored<PropertyValue[]>('shopProperty', { in: 'session', until: 'signOut' }),
  customer: stored<PropertyValue[]>('custProperty', { in: 'session', until: 'signOut' }),
}

type Definition = PropertyDefinition & { propertyGroupId?: number }
export const definitionsOf = (proType: ProType) =>
  call.get<Definition[] | null>('basicPort', 'PropertyManagement/GetPropertyByType', {
    dateType: propertyOwners[proType].dateType,
    isReqAvailable: 1,
  })

interface Group {
  id: number
  name: string
  properties: Definition[]
}

/** In the order of their dictionary, then those without a group. Properties of a deleted group aren't shown. */
export async function groupsOf(proType: ProType): Promise<Group[]> {
  const groups = rowsFrom<{ itemValue: number; itemName: string }>(
    await call.get('basicPort', 'DataDictionary/GetDictItem', { dictName: propertyOwners[proType].groups }),
  )
  const definitions = (await definitionsOf(proType)) ?? []
  const propertiesOf = (id: number) => definitions.filter(({ propertyGroupId }) => Number(propertyGroupId ?? 0) === id)
  return [
    ...groups.map(({ itemValue, itemName }) => ({
      id: Number(itemValue),
      name: itemName,
      properties: propertiesOf(Number(itemValue)),
    })),
    { id: 0, name: '其它 (属性)', properties: propertiesOf(0) },
  ].filter(({ properties }) => properties.length)
}

const missing: Text = ['requiredProperties', '请填写或选择属性必填项！']
export const groupRows = (groups: Group[]): RecordRow<Record<string, unknown>>[] =>
  groups.flatMap(({ id, name, properties }) => [
    headingRow<Record<string, unknown>>([id ? `propertyGroup.${id}` : 'otherProperties', name]),
    ...propertyRows<Record<string, unknown>>(properties).map((row) => ({ ...row, missing })),
  ])

/** The application's own values take precedence over its customer's, which are identified by their codes. */
export function spreadGroups(groups: Group[], data: PropertyValue[], customers: PropertyValue[] = []) {
  const definitions = groups.flatMap(({ properties }) => properties)
  const values = definitions.flatMap((definition) => {
    const ownValue = data.find(({ propertyId }) => Number(propertyId) === definition.id)
    const customerValue = customers.find(({ propertyCode }) => propertyCode === definition.propertyCode)
    return ownValue ?? (customerValue ? { ...customerValue, propertyId: definition.id, id: 0 } : [])
  })
  return spreadProperties(definitions, values)
}

/** Properties in `storedValues` that are no longer defined are sent back unchanged. */
export function gatherGroups(
  groups: Group[],
  record: Record<string, unknown>,
  owner: object,
  storedValues: PropertyValue[],
): PropertyValue[] {
  const recordValues = groups.flatMap(({ id: propertyGroupId, properties }) =>
    gatherProperties(properties, record, {}).map(({ id, propertyId, propertyValueCode, propertyValueName }) => ({
      propertyId: Number(propertyId),
      propertyValueId: 0,
      propertyValueCode,
      propertyValueName,
      propertyGroupId,
      id: Number(id),
      ...owner,
    })),
  )
  return [
    ...recordValues,
    ...storedValues.filter((value) => !recordValues.some((one) => one.propertyId === Number(value.propertyId))),
  ]
}

/** The values as one text. */
export const valuesText = (values?: PropertyValue[] | null) =>
  (values ?? [])
    .map(({ propertyValueName, propertyValueCode }) => String(propertyValueName || propertyValueCode || ''))
    .filter(Boolean)
    .join(' ')
