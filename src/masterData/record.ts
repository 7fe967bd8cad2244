import { pick } from '@/common'
import { call, forgetAtSignIn, rowsFrom, showError, type Text } from '@/api'
import { orNothing } from '@/changes'
import { faultOfFile, videoViewers, type Viewers } from '@/files'
import {
  gatherProperties,
  getProperties,
  ownFields,
  propertyRows,
  spreadProperties,
  type Choice,
  type PropertyDefinition,
  type RecordKind,
  type RecordRow,
} from '@/records'
import { codeRuleRoute } from './codeRule'
import type { MasterListKind, MasterQuery } from './kind'

export interface MasterRecord {
  id: number
  ouId: number
  /** The record's business area. Staff and users have none. */
  opAreaId?: number | ''
  status?: number
  remark?: string
}

/** A kind of master data on its own page: how it differs from the others. */
export interface MasterRecordKind<R extends MasterRecord> {
  /** The service of the records, and the question before a deletion. */
  list: Pick<MasterListKind<MasterQuery, object>, 'manager' | 'method' | 'routeName' | 'sureDelete'>
  /** The record's code and name, and the field that restricts the list to an organisation. */
  codeField: keyof R & string
  nameField: keyof R & string
  ouField: string
  /** The initial fields of a new record. These fields are sent. */
  blank: () => Partial<R>
  /** Fields that the page shows beside these from the beginning: names, and the rows that are edited as fields. */
  shownFields?: () => object
  load: (id: number) => Promise<R>
  /** A loaded record is sent back with all of its fields. */
  isSentWhole?: boolean
  /** Fields that are sent beside those of `blank`: a new record may lack them. */
  alsoSent?: string[]
  /** Fields that must be put together before the record is sent. */
  gather?: (record: R) => Partial<R>
  /** The back end may have a rule that makes the codes. */
  mayHaveCodeRule?: boolean
  /** The dictionaries whose items are offered as choices. */
  dictionaries?: string[]
  rows: RecordRow<R>[] | ((known: Known) => RecordRow<R>[])
  /**
   * The properties that head office asks for beside the fields: 1 shops, 2 warehouses, 3 suppliers, 4 customers. The list's
   * rows name their record in `ownerField`. With `mayWait`, a record can be saved without the required ones.
   */
  properties?: { dateType: number; field: keyof R & string; ownerField: string; mayWait?: boolean }
  attachments?: { field: keyof R & string; ownerField: string; moreFields?: object; viewers?: Viewers }
}

/** The answers that are needed before a record is shown. */
export interface Known {
  properties: PropertyDefinition[]
  hasCodeRule: boolean
  choicesOf: (dictionary: string) => Choice[]
}

const dictionaries = new Map<string, Choice[]>()
forgetAtSignIn(dictionaries)
async function loadDictionary(dictName: string) {
  if (dictionaries.has(dictName)) return
  const items = rowsFrom<{ itemValue: number; itemName: string }>(
    await call.get('basicPort', 'DataDictionary/GetDictItem', { dictName }),
  )
  dictionaries.set(
    dictName,
    items.map(({ itemValue, itemName }) => ({
      value: Number(itemValue),
      text: [`${dictName}.${itemValue}`, itemName],
    })),
  )
}

/** Whether the back end makes the codes of these records. Without an answer they have to be typed. */
export async function askCodeRule(routeName: string) {
  try {
    return await call.get<boolean>('basicPort', 'BasCodeRuleManagement/IsExistsBasCode', {
      url: codeRuleRoute.get() ?? routeName,
    })
  } catch (error) {
    showError(error)
    return false
  }
}

const full: Text = ['tipsattachments6', '附件上传不超过6个！']

export function masterRecord<R extends MasterRecord>(kind: MasterRecordKind<R>): RecordKind<R> {
  const { list, codeField, nameField, ouField, properties, attachments } = kind
  const path = (method: string) => `${list.manager}/${method}`
  const known: Known = {
    properties: [],
    hasCodeRule: false,
    choicesOf: (dictionary) => dictionaries.get(dictionary) ?? [],
  }
  const spread = (record: R): R => ({
    ...record,
    ...(properties &&
      spreadProperties(known.properties, record[properties.field] as object[] as Record<string, unknown>[])),
  })

  function bodyOf(record: R) {
    const whole = { ...record, ...kind.gather?.(record) } as object as Record<string, unknown>
    const listed = [...Object.keys(kind.blank()), ...(kind.alsoSent ?? [])]
    const fields = kind.isSentWhole && record.id ? ownFields(whole) : pick(whole, listed)
    return {
      ...fields,
      ...(properties && {
        [properties.field]: gatherProperties(
          known.properties,
          record as object as Record<string, unknown>,
          { [properties.ownerField]: record.id },
          record[properties.field] as Record<string, unknown>[],
        ),
      }),
    }
  }
  return {
    async prepare() {
      const answers = await Promise.all([
        // Without definitions, the stored properties are sent back unchanged.
        properties ? orNothing(getProperties(properties.dateType)).then((found) => found ?? []) : [],
        !!kind.mayHaveCodeRule && askCodeRule(list.routeName),
        ...(kind.dictionaries ?? []).map(loadDictionary),
      ])
      ;[known.properties, known.hasCodeRule] = answers
    },
    blank: () => spread({ ...kind.blank(), ...kind.shownFields?.() } as R),
    load: async (id) => spread(await kind.load(id)),
    create: (record) => call.post('basicPort', path('Create'), bodyOf(record)),
    update: (record) => call.put('basicPort', path('Update'), bodyOf(record)),
    async alike(record) {
      const field = record[codeField] ? codeField : nameField
      const query = {
        [field]: record[field],
        [ouField]: [record.ouId],
        routeName: list.routeName,
        SkipCount: 0,
        MaxResultCount: 9999,
      }
      const rows = rowsFrom(await call.post<{ items?: R[] | null } | null>('basicPort', path(list.method), query))
      return rows.filter((other) => other[field] === record[field]).map(({ id }) => id)
    },
    remove: ({ id, ouId }) => call.post('basicPort', path('BatchDelete'), [{ id, ouId }]),
    rows: () => [
      ...(typeof kind.rows === 'function' ? kind.rows(known) : kind.rows),
      ...propertyRows<R>(known.properties).map((row) => ({ ...row, mayWait: properties?.mayWait })),
      ...(attachments ? [attachmentRow<R>(attachments)] : []),
    ],
  }
}

const attachmentRow = <R extends MasterRecord>({
  field,
  ownerField,
  moreFields,
  viewers = videoViewers,
}: NonNullable<MasterRecordKind<R>['attachments']>): RecordRow<R> => ({
  kind: 'files',
  label: ['attachments', '附件'],
  field,
  most: 6,
  full,
  viewers,
  refuses: faultOfFile,
  entry: (file, { id }) => ({ ...moreFields, ...file, id: 0, [ownerField]: id }),
})
