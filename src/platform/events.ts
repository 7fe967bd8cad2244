import { getCurrentScope, onScopeDispose } from 'vue'

/** The arguments of each app-wide event. Rooms declare their own by augmenting this interface. */
export interface AppEvents {
  /**
   * The disk has refused a value. A large one has been copied to localStorage, which may have room; any other lasts
   * until the window closes.
   */
  storageFull: [key: string, error: unknown]
  /**
   * Emitted just before large values are written to the disk, so that a listener can store other values that must be
   * written together with them.
   */
  savingValues: []
  /** The device's stored values now belong to another user: don't write back anything that was read before. */
  ownerChanged: []
}

type Name = keyof AppEvents
type Handler<K extends Name> = (...payload: AppEvents[K]) => void

type AnyHandler = (...payload: unknown[]) => void

const handlers = new Map<Name, Set<AnyHandler>>()

export class NoListener extends Error {
  constructor(readonly event: string) {
    super(`Nobody listens to "${event}"`)
  }
}

function off<K extends Name>(name: K, handler?: Handler<K>) {
  if (handler) handlers.get(name)?.delete(handler as unknown as AnyHandler)
  else handlers.delete(name)
}

/** Adds a listener; within a component it is removed when the component is. Returns a function that removes it earlier. */
function on<K extends Name>(name: K, handler: Handler<K>) {
  if (!handlers.has(name)) handlers.set(name, new Set())
  handlers.get(name)!.add(handler as unknown as AnyHandler)
  const stop = () => off(name, handler)
  if (getCurrentScope()) onScopeDispose(stop)
  return stop
}

/** Returns whether anybody listens. */
function emit<K extends Name>(name: K, ...payload: AppEvents[K]) {
  const listeners = [...(handlers.get(name) ?? [])]
  for (const handler of listeners) {
    try {
      handler(...payload)
    } catch (error) {
      // One failing listener must not stop the others.
      console.error(`event "${name}"`, error)
    }
  }
  return listeners.length > 0
}

/**
 * Sends a request to the listeners. The event's last argument is a callback, and its first call is the answer.
 * There is no time-out, since a person may have to answer. Without any listener the promise rejects.
 */
function ask<K extends Name>(
  name: K,
  ...question: AppEvents[K] extends [...infer Q, (answer: never) => void] ? Q : never
) {
  type Answer = AppEvents[K] extends [...unknown[], (answer: infer A) => void] ? A : never
  return new Promise<Answer>((resolve, reject) => {
    if (!handlers.get(name)?.size) return reject(new NoListener(name))
    emit(name, ...([...question, resolve] as unknown as AppEvents[K]))
  })
}

export const events = { on, off, emit, ask }
