import { only, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'

export interface MasterRecord {
  id: number
  /** Everything that the app has saved. Fields that nothing else uses are returned as they were sent. */
  sent?: Record<string, unknown>
}

/** A kind of master record: everything in which it differs from others. */
export interface MasterKind<R extends MasterRecord> {
  /** The name in refusals. */
  name: string
  rows: (world: World) => R[]
  /** The names of the fields with the record's code and its name. */
  code: string
  title: string
  /** The required fields, in order, with the refusal for each. */
  required: Record<string, string>
  /** The beginning of generated codes. Without it, users must type a code. */
  rule?: string
  /** An empty record, into which the sent fields are written. */
  blank: (id: number, request: Request) => R
  /** Writes fields that other parts of the sandbox store under other names or in other forms. */
  write?: (record: R, fields: Fields, request: Request) => void
  /** Lists below the record, whose new rows get an id: name in requests → name in answers. */
  lists?: Record<string, string>
  /** Why a record can't be deleted. */
  usedBy?: (record: R, request: Request) => string | undefined
}

const valueOf = (record: object, field: string) => (record as Fields)[field]
const isMissing = (value: unknown) =>
  value === undefined ||
  value === null ||
  (typeof value === 'string' ? !value.trim() : Array.isArray(value) && !value.length)
/** Ids of deleted records are not used again, since their pages may still be open. */
function nextId<R extends MasterRecord>({ name, rows }: MasterKind<R>, world: World) {
  const given = world.keep(`lastId:${name}`, () => ({ last: 0 }))
  given.last = Math.max(given.last, ...rows(world).map(({ id }) => id)) + 1
  return given.last
}

const listRowIds = (world: World) => world.keep('masterListRows', () => ({ last: 90_000 }))
const withIds = (world: World, rows: unknown) =>
  Array.isArray(rows)
    ? rows.map((row) => (row && typeof row === 'object' && !row.id ? { ...row, id: ++listRowIds(world).last } : row))
    : rows

/** The lists below a record, by their names in answers. */
export const listsOf = <R extends MasterRecord>({ lists = {} }: MasterKind<R>, { sent = {} }: R): Fields =>
  Object.fromEntries(Object.entries(lists).map(([name, shown]) => [shown, sent[name] ?? []]))

/** A record without its lists. */
export function mainOf<R extends MasterRecord>({ lists = {} }: MasterKind<R>, { sent = {}, ...record }: R) {
  return { ...Object.fromEntries(Object.entries(sent).filter(([name]) => !(name in lists))), ...record }
}

/** A record with its lists, for services that answer both together. */
export const recordOf = <R extends MasterRecord>(kind: MasterKind<R>, record: R) => ({
  ...mainOf(kind, record),
  ...listsOf(kind, record),
})

export function findRecord<R extends MasterRecord>({ rows, name }: MasterKind<R>, world: World, id: unknown) {
  return rows(world).find((row) => row.id === Number(id)) ?? refuse(`${name}不存在或已被删除`)
}

function check<R extends MasterRecord>(
  { rows, code, name, required, rule }: MasterKind<R>,
  { input, world }: Request,
  id: number,
) {
  for (const [field, fault] of Object.entries(required))
    if (isMissing(input[field]) && !(field === code && (rule || id))) refuse(fault)
  const typedCode = String(input[code] ?? '')
    .trim()
    .toLowerCase()
  if (typedCode && rows(world).some((row) => row.id !== id && String(valueOf(row, code)).toLowerCase() === typedCode))
    refuse(`${name}编码 ${input[code]} 已存在`)
}

function save<R extends MasterRecord>(kind: MasterKind<R>, record: R, request: Request) {
  const { lists = {}, code, write } = kind
  const { id: _id, [code]: typedCode, ...fields } = request.body as Record<string, unknown>
  for (const name of Object.keys(lists)) fields[name] = withIds(request.world, fields[name])
  record.sent = fields
  for (const field of Object.keys(record))
    if (field !== 'sent' && fields[field] !== undefined) Object.assign(record, { [field]: fields[field] })
  if (typedCode) Object.assign(record, { [code]: typedCode })
  write?.(record, request.input, request)
  return { id: record.id }
}

/** Only for users with master data in their menu. */
export const forOffice = (method: Method) => only(['APP-BasicData'], method)

export function create<R extends MasterRecord>(kind: MasterKind<R>, request: Request) {
  check(kind, request, 0)
  const rows = kind.rows(request.world)
  const id = nextId(kind, request.world)
  const record = kind.blank(id, request)
  if (kind.rule) Object.assign(record, { [kind.code]: `${kind.rule}${id}` })
  const saved = save(kind, record, request)
  rows.push(record)
  return saved
}

/** The calls to create, change and delete records of a kind. */
export function recordCalls<R extends MasterRecord>(
  kind: MasterKind<R>,
): Record<'Create' | 'Update' | 'BatchDelete', Method> {
  return {
    Create: forOffice((request) => create(kind, request)),
    Update: forOffice((request) => {
      const record = findRecord(kind, request.world, request.input.id)
      check(kind, request, record.id)
      return save(kind, record, request)
    }),
    /** Deletes all named records or none. */
    BatchDelete: forOffice((request) => {
      const records = (request.body as { id: number }[]).map(({ id }) => findRecord(kind, request.world, id))
      for (const record of records) {
        const reason = kind.usedBy?.(record, request)
        if (reason) refuse(`${valueOf(record, kind.title)}${reason}，不能删除`)
      }
      const rows = kind.rows(request.world)
      for (const record of records) rows.splice(rows.indexOf(record), 1)
    }),
  }
}
