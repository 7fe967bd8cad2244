import { events } from './events'
import { jsonText } from './json'
import { largeValues } from './largeValues'

/** Where a value lives, and when it ends. */
export interface Terms {
  /**
   * local: outlives the window (sign-in, user, shop, settings).
   * session: handed from one page to the next, or needed by this window's reload.
   * large: can grow, changes often or must outlive a killed app; kept in memory and written to IndexedDB behind it. Each
   * owner of the device has his own.
   */
  in: 'local' | 'session' | 'large'
  /** signOut: nobody who signs in after this user finds it. removed: it stays until its owner removes it. */
  until: 'signOut' | 'removed'
}

export interface Stored<T> {
  readonly name: string
  /** Always a copy. */
  get(): T | undefined
  /** One value may end otherwise than the others: a sale stays once it has money in it. */
  set(value: T | undefined, until?: Terms['until']): void
  remove(): void
  /** Reads and removes it, so that it counts once; `use` is called when there is one. */
  take(use?: (value: T) => unknown): T | undefined
}

export interface StoredLarge<T> extends Stored<T> {
  /** Settles once it is on the disk: before money or goods move. False when the device has refused it. */
  written(): Promise<boolean>
  /** The same for its present owner, whoever it is later: for work that goes on when somebody else has signed in. */
  here(): StoredLarge<T>
}

/** Where a value is looked for; without an owner, with the present one. */
type Place = Pick<Terms, 'in'> & { owner?: string }

export interface Family<S> {
  of(name: string): S
  /** Who is there, each without the family's name. */
  names(): string[]
}

/**
 * What ends with the sign-in is written with a blank before its JSON. So it is known by itself when somebody signs out,
 * whether or not its owner is loaded then.
 */
const endsWithSignIn = ' '

const places = ['local', 'session', 'large'] as const
const homeOf = ({ in: place, owner }: Place) =>
  place === 'large' ? largeValues.of(owner) : place === 'session' ? sessionStorage : localStorage
const namesIn = (place: Terms['in']) => {
  if (place === 'large') return largeValues.keys()
  const home = homeOf({ in: place }) as Storage
  return Array.from({ length: home.length }, (_, index) => home.key(index)!)
}

/** By name, or by the beginning that a family shares. */
const declared = new Map<string, Terms>()
export const termsOf = (name: string) => declared.get(name) ?? declared.get(`${name.split(':')[0]}:`)

/** Values that the device refused to store (disk full): they serve until the window closes. */
const unsaved = new Map<string, string>()

function read(name: string, place: Place): unknown {
  const text = unsaved.get(name) ?? homeOf(place).getItem(name)
  if (text == null) return undefined
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    console.warn(`storage: "${name}" holds no JSON and counts as absent`)
    return undefined
  }
}

function remove(name: string, place: Place) {
  unsaved.delete(name)
  homeOf(place).removeItem(name)
}

function write(name: string, terms: Terms & Place, value: unknown) {
  if (value === undefined) return remove(name, terms)
  const text = (terms.until === 'signOut' ? endsWithSignIn : '') + jsonText(value)
  try {
    homeOf(terms).setItem(name, text)
    unsaved.delete(name)
  } catch (error) {
    unsaved.set(name, text)
    events.emit('storageFull', name, error)
  }
}

/** Names that have been looked for in the homes they had in earlier versions. */
const settled = new Set<string>()

/** Takes over what an earlier version kept elsewhere. What one window hands to itself neither comes from elsewhere nor leaves. */
function settle(name: string, terms: Terms) {
  if (settled.has(name) || (terms.in === 'large' && !largeValues.isLoaded())) return
  settled.add(name)
  for (const place of places.filter((other) => other !== terms.in)) {
    const old = homeOf({ in: place })
    if (old.getItem(name) === null) continue
    const moves = terms.in !== 'session' && place !== 'session' && homeOf(terms).getItem(name) === null
    if (moves) write(name, terms, read(name, { in: place }))
    // A killed app must find it in one of the two.
    if (moves && terms.in === 'large') void largeValues.save().then((isWritten) => isWritten && old.removeItem(name))
    else old.removeItem(name)
  }
}

function handle<T>(name: string, terms: Terms & Place): StoredLarge<T> {
  function get() {
    settle(name, terms)
    return read(name, terms) as T | undefined
  }
  function set(value: T | undefined, until = terms.until) {
    settle(name, terms)
    write(name, { ...terms, until }, value)
  }
  return {
    name,
    get,
    set,
    remove: () => set(undefined),
    take(use) {
      const value = get()
      if (value === undefined) return undefined
      set(undefined)
      use?.(value)
      return value
    },
    written: () => largeValues.save(),
    here: () => handle<T>(name, { ...terms, owner: largeValues.owner() }),
  }
}

/**
 * Declares a value that the device keeps, beside its owner: `stored<Order>('purchaseHeader', { in: 'session', until: 'signOut' })`.
 * It lies there as JSON under its name.
 */
export function stored<T>(name: string, terms: Terms & { in: 'large' }): StoredLarge<T>
export function stored<T>(name: string, terms: Terms): Stored<T>
export function stored<T>(name: string, terms: Terms): Stored<T> {
  declared.set(name, terms)
  return handle<T>(name, terms)
}

/**
 * Declares values of one kind, one for each bill, counter …: `storedFamily<Box>('openBox:', …)`, and then `boxes.of(order.code)`,
 * which stays with its owner.
 */
export function storedFamily<T>(family: `${string}:`, terms: Terms & { in: 'large' }): Family<StoredLarge<T>>
export function storedFamily<T>(family: `${string}:`, terms: Terms): Family<Stored<T>>
export function storedFamily<T>(family: `${string}:`, terms: Terms): Family<Stored<T>> {
  declared.set(family, terms)
  return {
    of: (name) => handle<T>(family + name, terms).here(),
    names: () =>
      namesIn(terms.in)
        .filter((name) => name.startsWith(family))
        .map((name) => name.slice(family.length)),
  }
}

/** All that the device keeps. */
export const storage = {
  /** Large values can be read, and end, once this has settled. */
  ready: () => largeValues.load(),
  /** For work that goes on in another window: each has read the large values when it was opened. */
  readAgain: () => largeValues.readAgain(),

  /** Whose large values these are; "" for the device's first owner. */
  owner: () => largeValues.owner(),
  /** His name, whether or not he is the first; "" when nobody knows. */
  ownerName: () => largeValues.ownerName(),
  /** Somebody else works here from now on: he has values of his own, and finds none of the last one's. The first one is "", whatever his name. */
  belongTo: (owner: string, name = owner) => largeValues.belongTo(owner, name),
  /** Hands a large value to the owner whose it turns out to be. It ends here once it stands there. */
  async handOver<T>(name: string, from: string, ownerOf: (value: T) => string) {
    await largeValues.load()
    const value = read(name, { in: 'large', owner: from }) as T | undefined
    const to = value === undefined ? from : ownerOf(value)
    if (to === from) return
    // One that is there already was left by a run that ended before it was removed here.
    if (largeValues.of(to).getItem(name) === null) largeValues.of(to).setItem(name, largeValues.of(from).getItem(name)!)
    if (await largeValues.save()) largeValues.of(from).removeItem(name)
  },

  /** Removes all that ends with the sign-in. */
  endSignIn(only: readonly Terms['in'][] = places) {
    const ends = (name: string, text: string | null) =>
      termsOf(name)?.until === 'signOut' || text?.startsWith(endsWithSignIn)
    for (const place of only) {
      const home = homeOf({ in: place })
      for (const name of namesIn(place)) if (ends(name, home.getItem(name))) home.removeItem(name)
    }
    for (const [name, text] of unsaved) if (ends(name, text)) unsaved.delete(name)
  },

  /** Calls back when another window of this browser changes one of these. */
  watchOtherWindows(watched: { name: string }[], changed: (name: string) => void) {
    const listen = ({ storageArea, key }: StorageEvent) => {
      if (storageArea === localStorage && watched.some(({ name }) => name === key)) changed(key!)
    }
    window.addEventListener('storage', listen)
    return () => window.removeEventListener('storage', listen)
  },
}
