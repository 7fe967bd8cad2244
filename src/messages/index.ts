/**
 * The user's messages: bills to review, warnings and notices. `MessageTiles` shows their numbers on a first page; their lists and
 * details are pages of their own.
 */
export { askMessages, type Message } from './ask'
export { messageKinds, type MessageKind } from './kinds'
export { default as MessageTiles } from './MessageTiles.vue'
