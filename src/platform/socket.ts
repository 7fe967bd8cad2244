import { plugin } from './device'

/** A native shell may bring a socket of its own, which also reaches what the browser refuses. */
const shellSocket = () => plugin<typeof WebSocket>('WebSocket')

export const openSocket = (address: string): WebSocket => new (shellSocket() ?? WebSocket)(address)

/** A browser lets a page that came over https open no plain socket, except to the same machine. */
export const mayOpenSocket = (address: string): boolean =>
  !!shellSocket() || location.protocol !== 'https:' || !/^ws:\/\/(?!localhost\b|127\.|\[::1\])/i.test(address)
