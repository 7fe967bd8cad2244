import type { Text, Translate } from '@/api'
import type { PickFilter } from '@/lists'
import type { TreeChoice } from '@/select'
import { areasOf, trees, type Tree } from './trees'

interface TreeFilter<Q> {
  key: string
  label: Text
  title: Text
  /** The question's fields for the chosen ids, and for their names. */
  ids: keyof Q & string
  names: keyof Q & string
  /** The tree to choose from. Undefined where there is none yet, and the user has seen why. */
  tree: (query: Q, t: Translate) => Tree | undefined
  /** Only one record can be chosen. */
  isSingle?: boolean
  /** Fields that depend on the old choice, and are cleared with it. */
  clears?: Partial<Q>
}

/** A filter whose records are chosen in a tree. */
export const treeFilter = <Q extends object>({
  key,
  label,
  title,
  ids,
  names,
  tree,
  isSingle = false,
  clears,
}: TreeFilter<Q>): PickFilter<Q> => ({
  kind: 'pick',
  key,
  label,
  ids,
  names,
  request(query, { t }) {
    const asked = tree(query, t)
    return asked && { key, title: t(...title), multiple: !isSingle, ...asked }
  },
  take(rows) {
    const choices = rows as unknown as TreeChoice[]
    const keys = choices.map((choice) => choice.key)
    return {
      [ids]: isSingle ? keys[0] : keys,
      [names]: choices.map(({ name }) => name).join(','),
      ...clears,
    } as Partial<Q>
  },
})

/**
 * The filter for the organisation whose records are listed. Another organisation has other areas, shops and warehouses, so
 * the fields in `clears` are cleared.
 */
export const ouFilter = <Q extends { ouName: string }>(ids: keyof Q & string, clears: Partial<Q>) =>
  treeFilter<Q>({
    key: 'outOu',
    label: ['businessOrganization', '业务组织'],
    title: ['selectOuTips', '选组织'],
    ids,
    names: 'ouName',
    tree: () => trees.organisations({ ouType: 2 }),
    clears,
  })

export const areaFilter = <Q extends { opAreaId?: number[]; opAreaIdsName?: string }>(ou: keyof Q & string) =>
  treeFilter<Q>({
    key: 'opAreaId',
    label: ['BusinessArea', '业务地区'],
    title: ['SelectBusinessRegion', '选业务地区'],
    ids: 'opAreaId',
    names: 'opAreaIdsName',
    tree: (query, t) => areasOf(query[ou] as number[], t),
  })
