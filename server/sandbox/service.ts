import type { Owned } from './engine/owned'
import type { World } from './world'
import type { Account } from './world/people'

/** A record whose fields are found in any case, since the app's pages don't agree on one. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- requests are read field by field, as a back end does
export type Fields = Record<string, any>

export interface Request {
  /** The query and the fields of the body together. */
  input: Fields
  /** The body as it was sent: some services take a list. */
  body: unknown
  /** Who asks. Services that are open to everybody must not use it. */
  user: Account
  world: World
  headers: Headers
  /** Of the answer. */
  setHeader: (name: string, value: string) => void
  /** The address under which the sandbox is reached. */
  origin: string
}

/** Functions of the menu, or groups of them, by their codes: whoever finds one of these may ask. */
export type Menus = readonly string[] | 'everybody'

/** For whom a call is. Without menus it is for the head office alone. */
export interface Access {
  menus?: Menus
  /** What a request names, as far as it says whose it is. All of it must be the asker's. */
  record?: (request: Asking) => Owned | Owned[] | undefined
}

export type Asking = Pick<Request, 'input' | 'body' | 'user' | 'world'>

export interface Method {
  (request: Request): unknown
  /** Where it is for others than its service. */
  access?: Access
}

/** Of these functions what is the chain's own: outsiders who find them, such as customers, have no part in it. */
export const ofChain = (...menus: string[]): Access => ({ menus, record: () => ({ isChains: true }) })

/** A call that is for others than its service. */
export const only = (access: Menus | Access, method: Method): Method =>
  Object.assign((request: Request) => method(request), { access: accessOf(access) })

/** A service: its methods by name. Its file's place is its address: `services/basicdata/OuManagement.ts`. */
export interface Service {
  access: Access
  /** Methods that need no sign-in. */
  open?: string[]
  methods: Record<string, Method>
}

const accessOf = (access: Menus | Access): Access =>
  typeof access === 'string' || Array.isArray(access) ? { menus: access as Menus } : (access as Access)

/** One that says nothing of its menus answers the head office alone. */
export function service(methods: Record<string, Method>): Service
export function service(
  access: Menus | Access,
  methods: Record<string, Method>,
  options?: Pick<Service, 'open'>,
): Service
export function service(
  access: Menus | Access | Record<string, Method>,
  methods?: Record<string, Method>,
  options: Pick<Service, 'open'> = {},
): Service {
  return methods
    ? { access: accessOf(access as Access), methods, ...options }
    : { access: {}, methods: access as Record<string, Method> }
}

/** A refusal in the back end's own words. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
    /** By which the app tells some refusals from others. */
    readonly code?: number,
  ) {
    super(message)
  }
}

export function refuse(message: string, code?: number): never {
  throw new Refusal(message, 400, code)
}

/** A reply without the usual envelope. */
export class Plain {
  constructor(readonly body: unknown) {}
}

export function anyCase(value: unknown): Fields {
  if (Array.isArray(value)) return value.map((item) => (typeof item === 'object' ? anyCase(item) : item))
  if (!value || typeof value !== 'object') return {}
  const fields = new Map(Object.entries(value).map(([name, field]) => [name.toLowerCase(), field]))
  return new Proxy(value as Fields, {
    get(record, name) {
      if (typeof name !== 'string' || name === 'toJSON') return Reflect.get(record, name)
      const field = fields.get(name.toLowerCase())
      return field && typeof field === 'object' ? anyCase(field) : field
    },
    has: (_record, name) => typeof name === 'string' && fields.has(name.toLowerCase()),
  })
}

/** A page of rows as the back end pages them. */
export function paged<T>(rows: T[], input: Fields) {
  const skip = Number(input.skipCount ?? 0)
  return { totalCount: rows.length, items: rows.slice(skip, skip + Number(input.maxResultCount ?? 10)) }
}
