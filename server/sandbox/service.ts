import type { Owned } from './engine/ownerFields'
import type { World } from './world'
import type { Account } from './world/people'

/** A record whose fields are found in upper or lower case, since the app's pages write them differently. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- requests are read field by field, as a back end does
export type Fields = Record<string, any>

export interface Request {
  /** The query and the fields of the body together. */
  input: Fields
  /** The body as it was sent, because some services take a list. */
  body: unknown
  /** The user who makes the request. Services that need no sign-in have none. */
  user: Account
  world: World
  headers: Headers
  /** Sets a header of the answer. */
  setHeader: (name: string, value: string) => void
  /** The address under which the sandbox is reached. */
  origin: string
}

/** Codes of functions in the menu, or of groups of them. Users who have one of these may call the service. */
export type Menus = readonly string[] | 'everybody'

/** Who may make a call. Without menus only the head office may. */
export interface Access {
  menus?: Menus
  /** The records that a request names, by their owners. All of them must belong to the user. */
  record?: (request: Asking) => Owned | Owned[] | undefined
}

export type Asking = Pick<Request, 'input' | 'body' | 'user' | 'world'>

export interface Method {
  (request: Request): unknown
  /** Who may make this call, if that differs from the rest of its service. */
  access?: Access
}

/**
 * Access for the chain's own people with one of these functions. Customers and suppliers may have the same functions in
 * their menu, but get no access.
 */
export const ofChain = (...menus: string[]): Access => ({ menus, record: () => ({ isChains: true }) })

/** A call whose users differ from those of the rest of its service. */
export const only = (access: Menus | Access, method: Method): Method =>
  Object.assign((request: Request) => method(request), { access: accessOf(access) })

/** A service with its methods by name. The file's path is the address: `services/basicdata/OuManagement.ts`. */
export interface Service {
  access: Access
  /** Methods that need no sign-in. */
  openMethods?: string[]
  methods: Record<string, Method>
}

const accessOf = (access: Menus | Access): Access =>
  typeof access === 'string' || Array.isArray(access) ? { menus: access as Menus } : (access as Access)

/** Without menus only the head office may call it. */
export function service(methods: Record<string, Method>): Service
export function service(
  access: Menus | Access,
  methods: Record<string, Method>,
  options?: Pick<Service, 'openMethods'>,
): Service
export function service(
  access: Menus | Access | Record<string, Method>,
  methods?: Record<string, Method>,
  options: Pick<Service, 'openMethods'> = {},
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
    /** The code by which the app recognises some refusals. */
    readonly code?: number,
  ) {
    super(message)
  }
}

export function refuse(message: string, code?: number): never {
  throw new Refusal(message, 400, code)
}

/** Turns a refusal into an answer, because some services report errors in a field. */
export function asResult(run: () => Fields | void): Fields {
  try {
    return { isSuccess: true, result: '', ...run() }
  } catch (error) {
    if (error instanceof Refusal) return { isSuccess: false, result: error.message }
    throw error
  }
}

/** An answer without the usual envelope. */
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

/** One page of rows with their total, which is 0 for requests that don't want it. */
export function paged<T>(rows: T[], input: Fields) {
  const skip = Number(input.skipCount ?? 0)
  return {
    totalCount: input.queryCount === false ? 0 : rows.length,
    items: rows.slice(skip, skip + Number(input.maxResultCount ?? 10)),
  }
}
