import type { Text } from '@/api'
import { safeJsonParse } from '@/common'

export interface Value {
  value: string
  displayValue: string
}

/** An attribute by which goods can be chosen, as the back end offers it or with the values that an order names. */
export interface Attribute {
  fieldName: string
  /** Distinguishes attributes that share a field. */
  infoFliterValue?: string | number
  infoName: string
  optionTypeid: number
  crmFlterConfigItems: Value[]
  totalCount?: number
  filterItemFieldName?: string
  isContainItself?: boolean
  /** The goods with these values are left out. */
  isDel?: boolean
}

export interface Group {
  flterGroupCode: string
  configOutPutDtos: Attribute[]
}

/** How the values of an attribute are given. */
export const severalOfList = 2
export const text = 6
const range = 8

export const keyOf = ({ infoFliterValue, fieldName }: Pick<Attribute, 'infoFliterValue' | 'fieldName'>) =>
  String(infoFliterValue || fieldName)

/** The choice for an attribute: the text itself, or the two ends of a range. */
export interface Choice {
  values: Value[]
  isDel: boolean
}
/** By the attribute's key. */
export type Choices = Record<string, Choice>

/** Parses a conditions list as an order stores it. */
export function readConditions(stored: Group[] | string | undefined): Group[] {
  const groups = safeJsonParse<unknown>(stored, [])
  return Array.isArray(groups) ? (groups as Group[]) : []
}

const attributesOf = (groups: Group[]) => groups.flatMap((group) => group.configOutPutDtos)

export const choicesOf = (conditions: Group[]): Choices =>
  Object.fromEntries(
    attributesOf(conditions).map((attribute) => [
      keyOf(attribute),
      { values: attribute.crmFlterConfigItems ?? [], isDel: !!attribute.isDel },
    ]),
  )

/** For pages that have their own fields for brand and specifications. */
export const limited = (groups: Group[]): Group[] =>
  groups
    .filter(({ flterGroupCode }) => flterGroupCode !== 'Spec')
    .map((group) => ({
      ...group,
      configOutPutDtos: group.configOutPutDtos.filter(({ fieldName, optionTypeid }) => {
        if (group.flterGroupCode === 'General') return fieldName !== 'BrandId'
        return group.flterGroupCode !== 'Property' || optionTypeid === severalOfList
      }),
    }))

/**
 * The attributes that can be chosen here, and those that an order has chosen elsewhere. Product codes are only carried
 * along.
 */
export const shownAttributes = (groups: Group[], choices: Choices) =>
  attributesOf(groups).filter(
    (attribute) =>
      attribute.fieldName !== 'ProductCode' &&
      ([severalOfList, text].includes(attribute.optionTypeid) || choices[keyOf(attribute)]?.values.length),
  )

/** The groups with what was chosen in them; whatever has no values is left out. */
export const conditionsOf = (groups: Group[], choices: Choices): Group[] =>
  groups.flatMap((group) => {
    const configOutPutDtos = group.configOutPutDtos.flatMap((attribute) => {
      const { fieldName, filterItemFieldName, infoFliterValue, infoName, isContainItself, optionTypeid, totalCount } =
        attribute
      const { values = [], isDel = false } = choices[keyOf(attribute)] ?? {}
      if (!values.length) return []
      return {
        crmFlterConfigItems: values,
        fieldName,
        filterItemFieldName,
        infoFliterValue,
        infoName,
        isContainItself,
        isDel,
        optionTypeid,
        totalCount,
      }
    })
    return configOutPutDtos.length ? { ...group, configOutPutDtos } : []
  })

/** The conditions in one line. */
export const descriptionOf = (conditions: Group[]) =>
  attributesOf(conditions)
    .map(
      ({ infoName, isDel, crmFlterConfigItems }) =>
        `${infoName}${isDel ? '不包括' : ''}{${crmFlterConfigItems.map((item) => item.displayValue).join(',')}};`,
    )
    .join('')

/** Why these conditions can't be taken. With a `limit` only so many attributes may have values. */
export function faultOf(conditions: Group[], limit = 0): Text | undefined {
  const attributes = attributesOf(conditions)
  const price = attributes.find(({ fieldName }) => fieldName === 'RetailPrice')
  if (price?.optionTypeid === range && price.crmFlterConfigItems.filter((end) => `${end?.value ?? ''}`).length < 2) {
    return ['retailTips', '零售价格需完善其取值范围']
  }
  if (limit && attributes.length > limit)
    return ['selectForGTips', '选择数量({0})超过可选数量({1})', attributes.length, limit]
  return undefined
}
