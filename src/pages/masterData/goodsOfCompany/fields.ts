import type { Translate } from '@/api'
import type { RecordRow } from '@/records'
import ChoiceRow from './ChoiceRow.vue'
import CodeRow from './CodeRow.vue'
import { applicationOf, operations, sorting, type Applicant } from './application'
import type { Application, GoodsField, GoodsKind, KnownGoods, Property } from './goodsFormApi'

/**
 * The content of the form: each field's text under its name, and the id and code of the chosen record with `id.` and `code.`
 * before the name.
 */
export type GoodsForm = Record<string, string | number>

export interface Option {
  id: number | string
  label: string
  code?: string
}
export const chosen = (field: string, { id, label, code = '' }: Option): GoodsForm => ({
  [field]: label,
  [`id.${field}`]: id,
  [`code.${field}`]: code,
})

/** Fields that follow from the style. */
const followers = ['Kind', 'Series', 'Item']
const specCodes = ['Size', 'Color']
const isSpec = ({ fieldName }: GoodsField) => specCodes.includes(fieldName)

interface Ways {
  t: Translate
  /** Whether the form can't be changed, because the chain already has these goods. */
  isLocked: () => boolean
  /** Whether the application was already filed, so that its code can't be changed. */
  hasCode: () => boolean
  optionsOf: (field: GoodsField) => Option[]
  choose: (field: GoodsField, option: Option) => GoodsForm | Promise<GoodsForm>
  lookUp: (code: string) => unknown
  scan: () => unknown
  clear: () => unknown
}

export function rowsOf(
  fields: GoodsField[],
  { t, isLocked, hasCode, optionsOf, choose, ...codeActions }: Ways,
): RecordRow<GoodsForm>[] {
  return fields.map((field): RecordRow<GoodsForm> => {
    const { fieldName, displayName, controlType, prompt, required, disabled } = field
    const row = {
      field: fieldName,
      label: [`goodsField.${fieldName}`, displayName] as [string, string],
      isRequired: () => !!required,
      isLocked: () => !!disabled || isLocked(),
    }
    const textOf = (record: GoodsForm) => String(record[fieldName] ?? '')
    const hint =
      prompt ||
      (controlType === 2
        ? t('pleaseFillIn', '请填写{0}', displayName)
        : t('pleaseChooseThis', '请选择{0}', displayName))
    if (fieldName === 'productCode')
      return {
        ...row,
        kind: 'own',
        view: CodeRow,
        textOf,
        isLocked: () => row.isLocked() || hasCode(),
        props: () => ({ hint, isKnown: isLocked(), canScan: !hasCode(), ...codeActions }),
      }
    if (followers.includes(fieldName)) return { ...row, kind: 'text', isLocked: () => true }
    if (controlType === 2)
      return {
        ...row,
        kind: 'text',
        placeholder: [`goodsHint.${fieldName}`, hint],
        ...(fieldName === 'retailPrice' && { number: { min: 0, max: 9_999_999, decimalLen: 2 } }),
      }
    return {
      ...row,
      kind: 'own',
      view: ChoiceRow,
      textOf,
      props: () => ({ hint, optionsOf: () => optionsOf(field), choose: (option: Option) => choose(field, option) }),
    }
  })
}

/** The content of the form for goods that the chain has already. */
export function formOfKnownGoods(
  fields: GoodsField[],
  { qzUploadProductVo: goods, productPropertyNameVos }: KnownGoods,
): GoodsForm {
  const { brand, unit, specs } = goods
  return Object.assign(
    {},
    ...fields.map(({ fieldName, controlType, itemType }) => {
      if (fieldName === 'brand')
        return chosen('brand', { id: brand?.id ?? '', label: brand?.brandName ?? '', code: brand?.brandCode })
      if (fieldName === 'unit')
        return chosen('unit', { id: unit?.id ?? '', label: unit?.unitName ?? '', code: unit?.unitCode })
      if (specCodes.includes(fieldName)) {
        const value = specs?.find(({ specCode }) => specCode === fieldName)?.specValues[0]
        return chosen(fieldName, { id: value?.specValueCode ?? '', label: value?.specValueName ?? '' })
      }
      if (itemType === 1) {
        const property = productPropertyNameVos?.find(({ propertyCode }) => propertyCode === fieldName)
        return chosen(fieldName, {
          id: property?.propertyValueId ?? '',
          label: property?.propertyValueName ?? '',
          code: property?.propertyValueCode,
        })
      }
      return controlType === 2 ? { [fieldName]: goods[fieldName] ?? '' } : {}
    }),
  )
}

/** The application's fields with the ids of its goods' classifications. */
const sortingIds: Record<string, string | undefined> = {
  Kind: 'categoryAliasId',
  Series: 'seriesId',
  Item: 'itemId',
  Model: 'kindId',
}

interface Detail {
  basGoodsProperties?: (Property & { id: number })[] | null
  basGoodsSpecGroups?: { specCode: string; specValueName: string; specValueCode: string }[] | null
}
/** The content of the form for an application; `row` is the application as the list returns it. */
export function formOfListRow(
  fields: GoodsField[],
  row: Record<string, string>,
  { basGoodsProperties, basGoodsSpecGroups }: Detail,
): GoodsForm {
  const fieldNames = new Set(fields.map(({ fieldName }) => fieldName))
  const properties = (basGoodsProperties ?? []).filter(({ propertyCode }) => fieldNames.has(propertyCode))
  const specs = (basGoodsSpecGroups ?? []).filter(({ specCode }) => fieldNames.has(specCode))
  return Object.assign(
    Object.fromEntries(
      fields
        .filter(({ itemType, controlType }) => !itemType && controlType === 2)
        .map(({ fieldName }) => [fieldName, row[fieldName] ?? '']),
    ),
    ...properties.map(({ id, propertyCode, propertyValueName, propertyValueCode }) => {
      const idField = sortingIds[propertyCode]
      return chosen(propertyCode, {
        id: idField ? row[idField] : id,
        label: propertyValueName,
        code: propertyValueCode,
      })
    }),
    ...specs.map(({ specCode, specValueCode, specValueName }) =>
      chosen(specCode, { id: specValueCode, label: specValueName }),
    ),
    chosen('brand', { id: row.brandId ?? '', label: row.brandName ?? '', code: row.brandCode }),
    chosen('unit', { id: row.unitId ?? '', label: row.unitName ?? '', code: row.unitCode }),
  )
}

/** The content of the form for an application with the fields that are sent, whether just saved or loaded again. */
export const formOfApplication = (fields: GoodsField[], { propertys, specs, ...row }: Application) =>
  formOfListRow(fields, row as unknown as Record<string, string>, {
    basGoodsProperties: propertys.map((property) => ({ ...property, id: Number(property.propertyValueId) })),
    basGoodsSpecGroups: specs.flatMap(({ specCode, specValues }) =>
      specValues.map((value) => ({ ...value, specCode })),
    ),
  })

/** An application for goods that the chain doesn't have yet. */
export function applicationForNewGoods(
  form: GoodsForm,
  { id, goodsFieldsList, categoryIds }: GoodsKind,
  applicant: Pick<Applicant, 'id' | 'code'>,
  row: Partial<Record<string, string>>,
): Omit<Application, 'id' | 'status' | 'businessStatus'> {
  const fields = goodsFieldsList.filter(({ isShow }) => isShow)
  const filledFields = fields.filter(({ fieldName }) => form[fieldName] !== undefined && form[fieldName] !== '')
  const propertys = filledFields
    .filter((field) => field.itemType === 1 && !isSpec(field))
    .map(({ fieldName }) => ({
      propertyCode: fieldName,
      propertyValueId: form[`id.${fieldName}`] ?? 0,
      propertyValueName: String(form[fieldName]),
      propertyValueCode: String(form[`code.${fieldName}`] ?? ''),
    }))
  const specs = filledFields.filter(isSpec).map(({ fieldName }) => ({
    specCode: fieldName,
    specValues: [{ specValueName: String(form[fieldName]), specValueCode: String(form[`id.${fieldName}`]) }],
  }))
  const typedFields = Object.fromEntries(
    fields
      .filter(({ itemType, controlType }) => !itemType && controlType === 2)
      .map(({ fieldName }) => [fieldName, form[fieldName] ?? '']),
  )
  return applicationOf(applicant, {
    barcode: '',
    ...typedFields,
    retailPrice: Number(form.retailPrice) || 0,
    operationId: operations.add,
    basGoodsKindId: id,
    categoryId: Number(row.categoryId) || Number(categoryIds.split(',')[0]),
    categoryCode: row.categoryCode ?? '',
    brandId: Number(form['id.brand']) || 0,
    brandCode: form['code.brand'] ?? '',
    brandName: form.brand ?? '',
    unitId: Number(form['id.unit']) || 0,
    unitCode: form['code.unit'] ?? '',
    unitName: form.unit ?? '',
    ...sorting(propertys),
    specs,
    propertys,
  }) as unknown as Omit<Application, 'id' | 'status' | 'businessStatus'>
}
