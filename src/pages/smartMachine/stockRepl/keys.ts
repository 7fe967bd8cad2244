declare module '@/platform/events' {
  interface AppEvents {
    /** The list of refills goes to this tab. */
    changeSwiperIndex: [index: number]
  }
}

export {}
