/** The page and the till talk on this channel of the browser, so that each finds the other again after a reload. */
export const channelName = 'customerScreen'
/** What the till asks a page that may be there already. */
export const whoIsThere = 'whoIsThere'
/** Ends the page. */
export const close = 'close'
