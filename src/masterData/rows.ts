import type { Text, Translate } from '@/api'
import type { FieldOf, RecordRow } from '@/records'
import type { SelectRow, TreeChoice } from '@/select'
import HeadingRow from './HeadingRow.vue'
import { areasOf, trees, type Tree } from './trees'

/** The rules that any row may have. */
type Common<R> = Partial<
  Pick<RecordRow<R>, 'missing' | 'isRequired' | 'mayWait' | 'isLocked' | 'isShown' | 'takesZero'>
>

interface TreeRow<R> extends Common<R> {
  label: Text
  title?: Text
  /** The record's fields for the chosen id, and for its name. */
  field: FieldOf<R>
  name: FieldOf<R>
  /** The tree to choose from. Undefined where there is none yet, and the user has seen why. */
  tree: (record: R, t: Translate) => Tree | undefined
  /** Fields that depend on the old choice, and are cleared with it. */
  clears?: object
}
const asChoice = (row: SelectRow) => row as unknown as TreeChoice
const always = () => true
const isSaved = ({ id }: { id: number }) => !!id

/** A field whose record is chosen in a tree. */
export const treeRow = <R extends object>({
  label,
  title = label,
  field,
  name,
  tree,
  clears,
  ...rules
}: TreeRow<R>): RecordRow<R> => ({
  ...rules,
  kind: 'pick',
  label,
  field,
  name,
  request(record, t) {
    const asked = tree(record, t)
    return asked && { key: field, title: t(...title), multiple: false, ...asked }
  },
  alsoClears: clears,
  take: (row) => ({ [field]: Number(asChoice(row).key), [name]: asChoice(row).name, ...clears }) as Partial<R>,
})

/** A field that takes several records of a tree. */
export const treesRow = <R extends object>({
  label,
  title = label,
  field,
  name,
  tree,
  clears,
  ...rules
}: TreeRow<R>): RecordRow<R> => ({
  ...rules,
  kind: 'picks',
  label,
  field,
  name,
  request(record, t) {
    const asked = tree(record, t)
    return asked && { key: field, title: t(...title), multiple: true, ...asked }
  },
  take: (rows) =>
    ({
      [field]: rows.map((row) => Number(asChoice(row).key)),
      [name]: rows.map((row) => asChoice(row).name).join(','),
      ...clears,
    }) as Partial<R>,
})

/**
 * The field for a record's organisation, which can't be changed once the record is saved. Choosing another one clears the
 * business area, if the record has one; `noArea` is the value for none.
 */
export const ouRow = <R extends { id: number; ouId: unknown }>(
  name: FieldOf<R>,
  areaName?: FieldOf<R>,
  noArea: 0 | '' = 0,
): RecordRow<R> =>
  treeRow<R>({
    label: ['businessOrganization', '业务组织'],
    title: ['selectOuTips', '选组织'],
    field: 'ouId',
    name,
    tree: () => trees.organisations(),
    clears: areaName ? { opAreaId: noArea, [areaName]: '' } : undefined,
    missing: ['staffAPP018', '业务组织必填！'],
    isRequired: always,
    isLocked: isSaved,
  })

export const areaRow = <R extends { ouId: number; opAreaId?: unknown }>(
  name: FieldOf<R>,
  rules: Common<R> = {},
): RecordRow<R> =>
  treeRow<R>({
    label: ['BusinessArea', '业务地区'],
    title: ['SelectBusinessRegion', '选业务地区'],
    field: 'opAreaId',
    name,
    tree: ({ ouId }, t) => areasOf(ouId ? [ouId] : [], t),
    missing: ['shopDataApp003', '业务地区必填！'],
    ...rules,
  })

export const requiredTextRow = <R>(label: Text, field: FieldOf<R>, placeholder: Text, missing: Text): RecordRow<R> => ({
  kind: 'text',
  label,
  field,
  placeholder,
  missing,
  isRequired: always,
})

export const statusRow = <R extends { status?: unknown }>(): RecordRow<R> => ({
  kind: 'choice',
  label: ['Status', '状态'],
  field: 'status',
  isRequired: always,
  choices: [
    { value: 1, text: ['Enable', '启用'] },
    { value: 0, text: ['Disable', '停用'] },
  ],
})

/** A heading for the rows below it. */
export const headingRow = <R>(label: Text): RecordRow<R> => ({
  kind: 'own',
  label,
  field: `heading.${label[0]}`,
  view: HeadingRow,
})
