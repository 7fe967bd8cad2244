/**
 * Reports with levels, from areas to shops to goods. Begin with `walkKind.ts`: a `WalkKind` says as data what each level shows, and
 * `WalkPage` shows it. `useBlocks` is for shops that have their rows below them on one page.
 */
export { default as ShopBlock } from './ShopBlock.vue'
export { useBlocks, type BlocksOf } from './useBlocks'
export { useWalk, type Walk, type WalkLevel } from './useWalk'
export { default as WalkPage } from './WalkPage.vue'
export type { ShownLevel, WalkKind, WalkQuestion } from './walkKind'
