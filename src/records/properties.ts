import { call, serviceUrl } from '@/api'
import { plainDay } from '@/common'
import { toast } from '@/platform'
import type { SelectRow } from '@/select'
import type { FormField } from './formFields'
import type { Choice, RecordRow } from './rows'

/** A property that head office has defined for all records of a kind, beside their own fields. */
export interface PropertyDefinition {
  id: number
  propertyName: string
  propertyCode: string
  /** 1 one of its values, 2 a day, 3 a text, 4 a record of another kind, 6 yes or no. */
  controlType: number
  required: boolean
  /** For type 4: the address of the list of these records. */
  dataSource?: string
}
type Fields = Record<string, unknown>

export const getProperties = async (dateType: number) =>
  (await call.get<PropertyDefinition[] | null>('basicPort', 'PropertyManagement/GetPropertyByType', { dateType })) ?? []

/** Turns properties into fields of the record while it is edited. */
const fieldsOf = ({ id }: PropertyDefinition) =>
  ({
    code: `property.${id}`,
    name: `property.${id}.name`,
    stored: `property.${id}.id`,
  }) as const

export function spreadProperties(definitions: PropertyDefinition[], values: Fields[] = []): Fields {
  return Object.assign(
    {},
    ...definitions.map((definition) => {
      const fields = fieldsOf(definition)
      const value = values.find(({ propertyId }) => Number(propertyId) === definition.id)
      const code = value?.propertyValueCode ?? ''
      const isOn = code === true || String(code).toLowerCase() === 'true'
      return {
        [fields.code]: definition.controlType === 6 && (value || !definition.required) ? isOn : code,
        [fields.name]: value?.propertyValueName ?? '',
        [fields.stored]: value?.id ?? 0,
      }
    }),
  )
}

/**
 * Turns the form's fields back into the list of properties that the back end stores; `owner` names the record. Properties
 * that are `stored` but no longer defined, such as a shop's share in online payments, are sent back unchanged.
 */
export function gatherProperties(
  definitions: PropertyDefinition[],
  record: Fields,
  owner: Fields,
  stored: Fields[] = [],
): Fields[] {
  const otherProperties = stored.filter(({ propertyId }) => !definitions.some(({ id }) => id === Number(propertyId)))
  const definedProperties = definitions.map((definition) => {
    const { id: propertyId, propertyCode, propertyName, controlType } = definition
    const fields = fieldsOf(definition)
    const value = record[fields.code]
    const code = controlType === 6 ? value === true : controlType === 2 && value ? plainDay(value as string) : value
    const name = [2, 3, 6].includes(controlType) ? code : record[fields.name]
    return {
      id: record[fields.stored] || 0,
      propertyCode,
      propertyId,
      propertyName,
      propertyValueCode: code,
      propertyValueName: name,
      ...owner,
    }
  })
  return [...definedProperties, ...otherProperties]
}

/** The field in which a record stores the chosen value of a property. */
interface PropertyFields {
  propertyId: number
  code: FormField
  name: FormField
}
const baseRequest = ({ propertyId, code }: PropertyFields) => ({
  key: code,
  type: 'get' as const,
  params: { SkipCount: 0, MaxResultCount: 20 },
  propertyId,
  page: '/pages/StoreTerminal/PropsAndMaterials/Base/selectAll',
})

/** The row for one of the property's own values; `only` filters them. */
export const valuePick = <R extends object>(fields: PropertyFields, only = '') => ({
  kind: 'pick' as const,
  name: fields.name,
  request: (record: R) => ({
    ...baseRequest(fields),
    selected: { prop: 'propertyValueCode', value: record[fields.code as keyof R] },
    title: '选择属性值',
    queryKey: 'SearchKey',
    leftProp: 'propertyValueCode',
    rightProp: 'propertyValueName',
    url: `${serviceUrl('basicPort', 'PropertyValueManagement/GetValueList')}?PropertyId=${fields.propertyId}${only}`,
  }),
  take: ({ propertyValueCode, propertyValueName }: SelectRow) =>
    ({ [fields.code]: propertyValueCode, [fields.name]: propertyValueName }) as Partial<R>,
})

/** Whether the path is a list of the basic data. Only those may be requested, since users edit the path. */
const isOwnList = (path = '') => path.startsWith('/api/services/app/') && !path.includes('..')

/** The row for a record of another kind, from the list that the property names. */
export const recordPick = <R extends object>(fields: PropertyFields, dataSource?: string | null) => ({
  kind: 'pick' as const,
  name: fields.name,
  request() {
    if (!isOwnList(dataSource ?? '')) return void toast('该关联档案无数据路径,请确认其设置值！')
    return {
      ...baseRequest(fields),
      title: '选择关联档案值',
      queryKey: 'Key',
      leftProp: 'code',
      rightProp: 'name',
      url: serviceUrl('basicPort', dataSource!.replace('/api/services/app/', '')),
    }
  },
  take: ({ id, name }: SelectRow) => ({ [fields.code]: id, [fields.name]: name }) as Partial<R>,
})

export const yesOrNo: Choice[] = [
  { value: true, text: ['yes', '是'] },
  { value: false, text: ['no', '否'] },
]

export function propertyRows<R extends object>(definitions: PropertyDefinition[]): RecordRow<R>[] {
  return definitions.flatMap((definition): RecordRow<R>[] => {
    const { propertyName, controlType, required, dataSource, id } = definition
    const fields = { propertyId: id, ...fieldsOf(definition) }
    const common = {
      label: [`property.${id}`, propertyName] as [string, string],
      field: fields.code,
      isRequired: () => required,
    }
    switch (controlType) {
      case 1:
        return [{ ...common, ...valuePick<R>(fields) }]
      case 4:
        return [{ ...common, ...recordPick<R>(fields, dataSource) }]
      case 2:
        return [{ ...common, kind: 'date' }]
      case 3:
        return [{ ...common, kind: 'text' }]
      case 6:
        return [{ ...common, kind: 'choice', choices: yesOrNo }]
      default:
        return []
    }
  })
}
