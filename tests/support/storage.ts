import { largeValues } from '@/platform/largeValues'
import { termsOf } from '@/platform/stored'

const places = { local: localStorage, session: sessionStorage, large: largeValues }
const all = Object.values(places)
function homesOf(name: string) {
  const terms = termsOf(name)
  return terms ? [places[terms.in]] : all
}

/**
 * The device's stored values, by name. If the module that defines a value isn't loaded yet, its place in the storage isn't
 * known, so the value is written to every place.
 */
export const storage = {
  // eslint-disable-next-line typescript/no-explicit-any
  get(name: string): any {
    const text = homesOf(name)
      .map((home) => home.getItem(name))
      .find((found) => found !== null)
    return text == null ? undefined : JSON.parse(text)
  },
  set(name: string, value: unknown) {
    storage.remove(name)
    if (value !== undefined) for (const home of homesOf(name)) home.setItem(name, JSON.stringify(value))
  },
  remove(...names: string[]) {
    for (const name of names) for (const home of all) home.removeItem(name)
  },
  /** What the next window finds after a reload. Pages store their state when their window closes, so this event is sent first. */
  left(): Record<string, unknown> {
    window.dispatchEvent(new Event('beforeunload'))
    const names = [...Object.keys(localStorage), ...Object.keys(sessionStorage), ...largeValues.keys()]
    return Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  },
  clear() {
    localStorage.clear()
    sessionStorage.clear()
    for (const name of largeValues.keys()) largeValues.removeItem(name)
  },
}
