export type { QtyTips } from './kept'
