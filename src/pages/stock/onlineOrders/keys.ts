declare module '@/platform/events' {
  interface AppEvents {
    /** An order has been accepted or rejected. The list beside or below it shows another state, but nothing has been sent. */
    omniNoteChanged: []
    /** The review of an order is complete, and perhaps its goods have gone. */
    checkSuccess: [id: number, isShipped: boolean]
  }
}

export {}
