/** What a user has read, typed and sent: see README.md. */
export { longestWork, useAttempt, type Found } from './attempt'
export { acceptChanges, differences, sentencesOf, type Difference, type Fact } from './facts'
export { goOnFrom, isSame, merge } from './merge'
export { isOpen } from './outcome'
export { onRefresh, refreshSet, refreshStatus } from './refresh'
export { resolve } from './resolve'
export { useSeen } from './seen'
export { useTyped } from './typed'
