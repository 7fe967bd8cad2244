import { vi } from 'vitest'

// Replaced, because the document's XMLHttpRequest would contact a real host, and would wait until the network reports that
// the host doesn't exist.
vi.mock('@/platform/sendWithProgress', () => ({
  sendWithProgress: (url: string, init: RequestInit) => fetch(url, init),
}))
