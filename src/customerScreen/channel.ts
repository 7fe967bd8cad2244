/** The browser's channel between the page and the till, by which they find each other again after a reload. */
export const channelName = 'customerScreen'
/** The till's question whether a page is already open. */
export const whoIsThere = 'whoIsThere'
/** Closes the page. */
export const close = 'close'
