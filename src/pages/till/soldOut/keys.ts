declare module '@/platform/events' {
  interface AppEvents {
    /** The day's list of sold-out goods is another one. */
    soldOutChanged: []
  }
}
export {}
