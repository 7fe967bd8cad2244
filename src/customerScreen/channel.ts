/** The browser's channel between the page and the till, by which they find each other again after a reload. */
export const channelName = 'customerScreen'
/** The till's question whether a page is already open. */
export const whoIsThere = 'whoIsThere'
/** Closes the page. */
export const close = 'close'

/** What is typed into the page goes to the open till through a channel of its own. */
export const keyChannelName = 'customerScreenKeys'
export type PassedKey = Pick<KeyboardEvent, 'type' | 'key' | 'code' | 'shiftKey'> & {
  /** When it was pressed (ms since 1970): a scanner's keys are known by the time between them. */
  at: number
}
/** From when this page counts the times of its events. Not `performance.timeOrigin`: while a device sleeps, that clock may stand still. */
export const pageStart = () => Date.now() - performance.now()
