/**
 * What waits for the user: bills to review, warnings and notices of the message service. `MessageTiles` counts them on a
 * first page; their lists and details are pages of their own.
 */
export { askMessages, type Message } from './ask'
export { messageKinds, type MessageKind } from './kinds'
export { default as MessageTiles } from './MessageTiles.vue'
