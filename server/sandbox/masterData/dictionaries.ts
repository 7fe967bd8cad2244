import { like, fitting, withStatus, type Rule } from '../engine/list'
import { paged, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { brands, categories, specValues, type Sku } from '../world/goods'
import { forOffice } from './engine'

export type Entry = Fields & { id: number }

/** A list of values for goods, such as brands. */
export interface Dictionary {
  /** The name in refusals. */
  name: string
  /** The beginning of the entries' field names, as in `brandCode` and `brandName`. */
  prefix: string
  rows: (world: World) => Entry[]
  usedBy?: (entry: Entry, world: World) => boolean
  /** Why a changed entry can't be saved. */
  faultOf?: (entry: Fields, world: World) => string | undefined
}

const inUse =
  (field: 'brandId' | 'categoryId') =>
  ({ id }: Entry, world: World) =>
    catalogue(world).skus.some((sku) => sku[field] === id)
const makeEntries = (prefix: string, names: string[], moreFields: (index: number) => object) =>
  names.map((name, index): Entry => ({
    id: index + 1,
    [`${prefix}Code`]: `${index + 1}`.padStart(2, '0'),
    [`${prefix}Name`]: name,
    status: 1,
    seq: index + 1,
    remark: '',
    ...moreFields(index),
  }))

export const brandBook: Dictionary = {
  name: '品牌',
  prefix: 'brand',
  usedBy: inUse('brandId'),
  rows: (world) => world.keep('brandBook', () => brands.map((brand): Entry => ({ ...brand, status: 1, remark: '' }))),
}
export const categoryBook: Dictionary = {
  name: '类目',
  prefix: 'category',
  rows: (world) =>
    world.keep('categoryBook', () =>
      categories.map((category): Entry => ({ ...category, categoryParentName: '全部商品', status: 1, remark: '' })),
    ),
  faultOf(entry, world) {
    const parents = new Map(categoryBook.rows(world).map(({ id, categoryParentid }) => [id, Number(categoryParentid)]))
    for (let above = Number(entry.categoryParentid); above; above = parents.get(above) ?? 0)
      if (above === Number(entry.id)) return '上级类目不能是它自己或它的下级'
  },
  usedBy: (entry, world) =>
    inUse('categoryId')(entry, world) ||
    categoryBook.rows(world).some(({ categoryParentid }) => Number(categoryParentid) === entry.id),
}

/** Properties of goods that have a list of values. */
export const goodsProperties = ['季节', '面料', '年份'].map((propertyName, index) => ({
  id: 9501 + index,
  propertyName,
  controlType: 1,
}))
export const propertyValueBook: Dictionary = {
  name: '属性值',
  prefix: 'propertyValue',
  rows: (world) =>
    world.keep('propertyValueBook', () =>
      makeEntries('propertyValue', ['春季', '夏季', '秋季', '冬季', '棉', '羊毛', '2026'], (index) => ({
        propertyId: index < 4 ? 9501 : index < 6 ? 9502 : 9503,
      })),
    ),
}

export const specValueBook: Dictionary = {
  name: '规格值',
  prefix: 'specValue',
  rows: (world) =>
    world.keep('specValueBook', () =>
      specValues.map(({ specValueId, ...value }, index): Entry => ({
        ...value,
        id: specValueId,
        status: 1,
        seq: index + 1,
        remark: '',
      })),
    ),
  usedBy: ({ id }, world) =>
    catalogue(world).skus.some((sku) => sku.specValues.some(({ specValueId }) => specValueId === id)),
}

/** One page of a dictionary's entries. */
export function entriesOf(
  { prefix, rows }: Dictionary,
  { input, world }: Pick<Request, 'input' | 'world'>,
  rules: Record<string, Rule<object>> = {},
) {
  const [code, title] = [`${prefix}Code`, `${prefix}Name`]
  return paged(
    withStatus(
      fitting(rows(world), input, { searchKey: like(code, title), [code]: like(code), [title]: like(title), ...rules }),
      input,
    ),
    input,
  )
}

/** The calls that change a dictionary's entries. */
export function dictionaryCalls({
  name,
  prefix,
  rows,
  usedBy,
  faultOf,
}: Dictionary): Record<'Create' | 'Update' | 'CUDAggregate' | 'BatchDelete', Method> {
  const [code, title] = [`${prefix}Code`, `${prefix}Name`]
  function save(world: World, entry: Fields) {
    const entries = rows(world)
    if ([code, title].some((field) => !String(entry[field] ?? '').trim())) refuse('编码和名称必填！')
    if (
      entries.some(
        (other) =>
          other.id !== Number(entry.id) && String(other[code]).toLowerCase() === String(entry[code]).toLowerCase(),
      )
    )
      refuse(`${name}编码 ${entry[code]} 已存在`)
    const savedEntry = entries.find(({ id }) => id === Number(entry.id))
    if (entry.id && !savedEntry) refuse(`${name}不存在或已被删除`)
    const fault = savedEntry && faultOf?.(entry, world)
    if (fault) refuse(fault)
    if (savedEntry) {
      Object.assign(savedEntry, entry)
      // Goods also store the names of their brand and category.
      for (const sku of catalogue(world).skus)
        if (sku[`${prefix}Id` as keyof Sku] === savedEntry.id) Object.assign(sku, { [title]: savedEntry[title] })
    } else entries.push({ ...entry, id: Math.max(0, ...entries.map(({ id }) => id)) + 1 })
  }
  const saveOne = forOffice(({ body, world }) => save(world, body as Fields))
  return {
    Create: saveOne,
    Update: saveOne,
    CUDAggregate: forOffice(({ body, world }) => {
      const { createList = [], updateList = [] } = body as Record<string, Fields[]>
      for (const entry of [...createList, ...updateList]) save(world, entry)
    }),
    BatchDelete: forOffice(({ body, world }) => {
      const ids = (body as { ids: number[] }).ids.map(Number)
      const entries = rows(world)
      const used = entries.find((entry) => ids.includes(entry.id) && usedBy?.(entry, world))
      if (used) refuse(`${used[title]}正在使用，不能删除`)
      entries.splice(0, entries.length, ...entries.filter(({ id }) => !ids.includes(id)))
    }),
  }
}
