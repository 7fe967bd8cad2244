import { plugin } from './device'

/** A native shell may offer its own WebSocket, which can also open addresses that browsers refuse. */
const shellSocket = () => plugin<typeof WebSocket>('WebSocket')

export const openSocket = (address: string): WebSocket => new (shellSocket() ?? WebSocket)(address)

/** A page that was loaded by https can't open a plain ws: address, except on the same machine. */
export const mayOpenSocket = (address: string): boolean =>
  !!shellSocket() || location.protocol !== 'https:' || !/^ws:\/\/(?!localhost\b|127\.|\[::1\])/i.test(address)
