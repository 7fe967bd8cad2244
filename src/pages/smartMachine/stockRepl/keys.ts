declare module '@/platform/events' {
  interface AppEvents {
    /** Switches the list of refills to this tab. */
    changeSwiperIndex: [index: number]
  }
}

export {}
