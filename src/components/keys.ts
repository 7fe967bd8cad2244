/** A change to one side of the shown split view. */
export type PaneChange = { type: 'to' | 'reset'; url: string } | { type: 'back'; delta: number } | { type: 'clear' }

declare module '@/platform/events' {
  interface AppEvents {
    updateLeftWindow: [change: PaneChange]
    updateRightWindow: [change: PaneChange]
  }
}
