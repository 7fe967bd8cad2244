import { vi } from 'vitest'

// The document's XMLHttpRequest would ask a real host, and take as long as the network does to say that there is none.
vi.mock('@/platform/sendWithProgress', () => ({
  sendWithProgress: (url: string, init: RequestInit) => fetch(url, init),
}))
