import { vi } from 'vitest'

/**
 * The device's storage for large values, on a disk that can be full. Changes to `rows` by a test look like changes from
 * another window.
 */
export function newDisk() {
  const rows = new Map<string, string>()
  const disk = { rows, isFull: false }
  const later = (act: () => void) => void setTimeout(act)
  function transaction() {
    const changes: (() => void)[] = []
    const own = { oncomplete: () => {}, onabort: () => {}, error: null, objectStore: () => store, commit: () => {} }
    const store = {
      put: (text: string, key: string) => changes.push(() => rows.set(key, text)),
      delete: (key: string) => changes.push(() => rows.delete(key)),
      openCursor() {
        const left = [...rows]
        const request = { result: null as object | null, onsuccess: () => {} }
        const next = () =>
          later(() => {
            const row = left.shift()
            request.result = row ? { key: row[0], value: row[1], continue: next } : null
            request.onsuccess()
          })
        next()
        return request
      },
    }
    later(() => {
      if (disk.isFull) return own.onabort()
      for (const change of changes) change()
      own.oncomplete()
    })
    return own
  }
  const open = () => {
    const request = { result: { transaction }, onsuccess: () => {} }
    later(() => request.onsuccess())
    return request
  }
  vi.stubGlobal('indexedDB', { open })
  return disk
}
