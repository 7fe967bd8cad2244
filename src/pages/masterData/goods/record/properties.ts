import { call, forgetAtSignIn, rowsFrom, showError } from '@/api'
import { orNothing } from '@/changes'
import type { Resource } from '@/masterData'
import { recordPick, valuePick, yesOrNo, type Choice, type RecordRow } from '@/records'

/** A property that a category asks of its goods. Its types mean other things than those of other records. */
export interface GoodsProperty {
  propertyId: number
  propertyCode: string
  propertyName: string
  propertyValueCode: unknown
  propertyValueName: unknown
  /**
   * 1: one of the property's values, 4: a resource of the system, 5: a record of another kind, 6: yes or no. Anything else is
   * a text.
   */
  controlType: number
  /** Where the records of type 5 are listed. */
  dataSource?: string | null
  [field: string]: unknown
}
type Fields = Record<string, unknown>

const fieldsOf = ({ propertyId }: GoodsProperty) =>
  ({
    code: `property.${propertyId}`,
    name: `property.${propertyId}.name`,
  }) as const

/** With more values than this, they are chosen on a page that can be searched. */
const maxChoices = 12
const choices = new Map<number, Choice[]>()
forgetAtSignIn(choices)

async function loadChoices({ propertyId, controlType }: GoodsProperty) {
  if (controlType === 1) {
    const values = rowsFrom<{ propertyValueCode: string; propertyValueName: string }>(
      await call.get('basicPort', 'PropertyValueManagement/GetValueList', { PropertyId: propertyId, Status: 1 }),
    )
    choices.set(
      propertyId,
      values.map(({ propertyValueCode, propertyValueName }) => ({
        value: propertyValueCode,
        text: [`value.${propertyId}.${propertyValueCode}`, propertyValueName],
      })),
    )
  }
  if (controlType === 4) {
    const resources = rowsFrom<Resource>(await call.get('basicPort', 'BasParaConfig/GetResource'))
    choices.set(
      propertyId,
      resources.map(({ itemValue, itemName }) => ({ value: itemValue, text: [`resource.${itemValue}`, itemName] })),
    )
  }
}

/** Loads the choices of a property. If the request is refused, the goods still open, and can be saved with their present value. */
const findChoices = (property: GoodsProperty) =>
  orNothing(loadChoices(property), (refusal) => {
    const { propertyId, propertyValueName } = property
    const knownChoices = choices.get(propertyId)
    if (!knownChoices) showError(refusal)
    const value = valueOf(property) as Choice['value']
    const isOffered = isNothing(value) || knownChoices?.some((choice) => choice.value === value)
    const currentChoice: Choice = { value, text: [`value.${propertyId}.${value}`, String(propertyValueName ?? value)] }
    choices.set(propertyId, [...(knownChoices ?? []), ...(isOffered ? [] : [currentChoice])])
  })

const isNothing = (value: unknown) => value === '' || value === null || value === undefined
const isText = ({ controlType }: GoodsProperty) => ![1, 4, 5, 6].includes(controlType)
/** Whether a text is stored as a name without a code, as applications for goods do. */
const isNameOnly = (property: GoodsProperty) =>
  isText(property) && isNothing(property.propertyValueCode) && !isNothing(property.propertyValueName)

/** The value in the form that its input needs. */
function valueOf(property: GoodsProperty) {
  const { controlType, propertyValueCode: code, propertyValueName: name } = property
  if (isNameOnly(property)) return name
  if (isNothing(code)) return ''
  if (controlType === 4) return parseInt(String(code))
  return controlType === 6 ? String(code).toLowerCase() === 'true' : code
}

/** The properties as fields of the form, after loading their choices. */
export async function spreadGoodsProperties(properties: GoodsProperty[]): Promise<Fields> {
  await Promise.all(properties.map(findChoices))
  return Object.assign(
    {},
    ...properties.map((property) => ({
      [fieldsOf(property).code]: valueOf(property),
      [fieldsOf(property).name]: property.propertyValueName ?? '',
    })),
  )
}

export function gatherGoodsProperties(properties: GoodsProperty[], record: Fields) {
  return properties.map((property) => {
    const { code, name } = fieldsOf(property)
    const value = record[code] ?? ''
    // Properties that the user hasn't changed are sent as they were received.
    if (value === valueOf(property)) return property
    const chosenName = choices.get(property.propertyId)?.find((choice) => choice.value === value)?.text[1]
    return {
      ...property,
      propertyValueCode: isNameOnly(property) ? property.propertyValueCode : value,
      propertyValueName: [1, 4].includes(property.controlType)
        ? (chosenName ?? record[name])
        : property.controlType === 5
          ? record[name]
          : value,
    }
  })
}

function rowOf<R extends object>(property: GoodsProperty): RecordRow<R> {
  const { propertyId, propertyName, controlType, dataSource } = property
  const fields = { propertyId, ...fieldsOf(property) }
  const common = { label: [fields.code, propertyName] as [string, string], field: fields.code }
  const propertyChoices = choices.get(propertyId) ?? []
  if (controlType === 6) return { ...common, kind: 'choice', choices: yesOrNo }
  if (controlType === 4 || (controlType === 1 && propertyChoices.length <= maxChoices))
    return { ...common, kind: 'choice', choices: propertyChoices }
  if (controlType === 1) return { ...common, ...valuePick<R>(fields, '&Status=1') }
  if (controlType === 5) return { ...common, ...recordPick<R>(fields, dataSource) }
  return { ...common, kind: 'text' }
}

export const goodsPropertyRows = <R extends object>(properties: GoodsProperty[]) =>
  properties.map((property) => rowOf<R>(property))
