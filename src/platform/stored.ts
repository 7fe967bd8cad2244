import { events } from './events'
import { jsonText } from './json'
import { largeValues } from './largeValues'

/** Where a value is stored, and for how long. */
export interface Terms {
  /**
   * local: remains after the window is closed (sign-in, user, shop, settings).
   * session: passed from one page to the next, or needed after a reload of this window.
   * large: can grow, changes often or must survive a killed app; kept in memory and saved to IndexedDB in the background.
   * Each owner of the device has separate values.
   */
  in: 'local' | 'session' | 'large'
  /** signOut: the next user doesn't find it. removed: it stays until the code that declares it removes it. */
  until: 'signOut' | 'removed'
}

export interface Stored<T> {
  readonly name: string
  /** Always returns a copy. */
  get(): T | undefined
  /**
   * `until` changes the end of this one value. For example, a sale stays after a sign-out once it contains a payment.
   */
  set(value: T | undefined, until?: Terms['until']): void
  remove(): void
  /** Reads and removes the value, so that it is used only once; `use` is called when there is one. */
  take(use?: (value: T) => unknown): T | undefined
}

export interface StoredLarge<T> extends Stored<T> {
  /** Resolves once the value is on the disk; to false when the device refuses it. Wait for it before money or goods move. */
  written(): Promise<boolean>
  /** The same value bound to its present owner: for work that continues after somebody else has signed in. */
  ofPresentOwner(): StoredLarge<T>
}

/** Where a value is stored. Without an owner, it belongs to the present one. */
type Place = Pick<Terms, 'in'> & { owner?: string }

export interface Family<S> {
  of(name: string): S
  /** The names that exist, without the family's prefix. */
  names(): string[]
}

/**
 * Values until sign-out are written with a blank before their JSON, so that a sign-out recognises them even when the code that
 * declares them isn't loaded.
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

/** The terms by name, or by the prefix of a family. */
const declared = new Map<string, Terms>()
export const termsOf = (name: string) => declared.get(name) ?? declared.get(`${name.split(':')[0]}:`)

/** Values that the device refused to store because its disk is full. They are kept until the window closes. */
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

/** Names for which the places used by earlier versions have already been checked. */
const checkedNames = new Set<string>()

/**
 * Moves a value from the place where an earlier version stored it. Session values are never moved, because they belong
 * to one window.
 */
function migrate(name: string, terms: Terms) {
  if (checkedNames.has(name) || (terms.in === 'large' && !largeValues.isLoaded())) return
  checkedNames.add(name)
  for (const place of places.filter((other) => other !== terms.in)) {
    const oldHome = homeOf({ in: place })
    if (oldHome.getItem(name) === null) continue
    const needsMove = terms.in !== 'session' && place !== 'session' && homeOf(terms).getItem(name) === null
    if (needsMove) write(name, terms, read(name, { in: place }))
    // Keeps the old copy until the new one is on the disk, in case the app is killed.
    if (needsMove && terms.in === 'large')
      void largeValues.save().then((isWritten) => isWritten && oldHome.removeItem(name))
    else oldHome.removeItem(name)
  }
}

function handle<T>(name: string, terms: Terms & Place): StoredLarge<T> {
  function get() {
    migrate(name, terms)
    return read(name, terms) as T | undefined
  }
  function set(value: T | undefined, until = terms.until) {
    migrate(name, terms)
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
    ofPresentOwner: () => handle<T>(name, { ...terms, owner: largeValues.owner() }),
  }
}

/**
 * Declares a value that the device stores: `stored<Order>('purchaseHeader', { in: 'session', until: 'signOut' })`.
 * It is stored as JSON under its name.
 */
export function stored<T>(name: string, terms: Terms & { in: 'large' }): StoredLarge<T>
export function stored<T>(name: string, terms: Terms): Stored<T>
export function stored<T>(name: string, terms: Terms): Stored<T> {
  declared.set(name, terms)
  return handle<T>(name, terms)
}

/**
 * Declares values of one kind, one for each bill or counter: `storedFamily<Box>('openBox:', …)`, then `boxes.of(order.code)`.
 * Each value stays with the owner for whom it was opened.
 */
export function storedFamily<T>(family: `${string}:`, terms: Terms & { in: 'large' }): Family<StoredLarge<T>>
export function storedFamily<T>(family: `${string}:`, terms: Terms): Family<Stored<T>>
export function storedFamily<T>(family: `${string}:`, terms: Terms): Family<Stored<T>> {
  declared.set(family, terms)
  return {
    of: (name) => handle<T>(family + name, terms).ofPresentOwner(),
    names: () =>
      namesIn(terms.in)
        .filter((name) => name.startsWith(family))
        .map((name) => name.slice(family.length)),
  }
}

/** Everything that the device stores. */
export const storage = {
  /** Resolves once large values can be read and removed. */
  ready: () => largeValues.load(),
  /**
   * For work that may have continued in another window, since each window reads the large values only when it opens.
   */
  readAgain: () => largeValues.readAgain(),

  /** The owner of the large values; "" for the device's first owner. */
  owner: () => largeValues.owner(),
  /** The owner's name, also for the first one; "" when it isn't known. */
  ownerName: () => largeValues.ownerName(),
  /** Switches to the large values of another owner, who can't see those of the last one. The device's first owner is "", whatever the name. */
  belongTo: (owner: string, name = owner) => largeValues.belongTo(owner, name),
  /** Moves a large value to the owner it belongs to, and removes it here once it is saved there. */
  async handOver<T>(name: string, from: string, ownerOf: (value: T) => string) {
    await largeValues.load()
    const value = read(name, { in: 'large', owner: from }) as T | undefined
    const to = value === undefined ? from : ownerOf(value)
    if (to === from) return
    // An existing copy comes from a run that ended before the value was removed here.
    if (largeValues.of(to).getItem(name) === null) largeValues.of(to).setItem(name, largeValues.of(from).getItem(name)!)
    if (await largeValues.save()) largeValues.of(from).removeItem(name)
  },

  /** Removes all values that are stored until sign-out. */
  endSignIn(only: readonly Terms['in'][] = places) {
    const ends = (name: string, text: string | null) =>
      termsOf(name)?.until === 'signOut' || text?.startsWith(endsWithSignIn)
    for (const place of only) {
      const home = homeOf({ in: place })
      for (const name of namesIn(place)) if (ends(name, home.getItem(name))) home.removeItem(name)
    }
    for (const [name, text] of unsaved) if (ends(name, text)) unsaved.delete(name)
  },

  /** Calls back when another window of this browser changes one of the watched values. */
  watchOtherWindows(watched: { name: string }[], changed: (name: string) => void) {
    const listen = ({ storageArea, key }: StorageEvent) => {
      if (storageArea === localStorage && watched.some(({ name }) => name === key)) changed(key!)
    }
    window.addEventListener('storage', listen)
    return () => window.removeEventListener('storage', listen)
  },
}
