/** The browser's channel between the page and the till, by which they find each other again after a reload. */
export const channelName = 'customerScreen'
/** The till's message that asks whether a page is already open. */
export const whoIsThere = 'whoIsThere'
/** Closes the page. */
export const close = 'close'

/** The channel that passes keys typed into this page on to the open till. */
export const keyChannelName = 'customerScreenKeys'
export type PassedKey = Pick<KeyboardEvent, 'type' | 'key' | 'code' | 'shiftKey'> & {
  /** When the key was pressed (ms since 1970). A scanner's keys are recognised by the time between them. */
  at: number
}
/**
 * The time (ms since 1970) from which this page counts the times of its events. Not `performance.timeOrigin`, since that
 * clock may stand still while a device sleeps.
 */
export const pageStart = () => Date.now() - performance.now()
