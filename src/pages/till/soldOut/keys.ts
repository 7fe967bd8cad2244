declare module '@/platform/events' {
  interface AppEvents {
    /** The day's list of sold-out goods has changed. */
    soldOutChanged: []
  }
}
export {}
