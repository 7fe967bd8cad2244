/** Downloads master data for work without a network. `downloadResources` can be paused, and continues after an interruption. */
export { TASK_STATUS } from './downloadTaskHelpers'
export { downloadResources, type Kind } from './kinds'
export { clearDownloads, lastDownloads } from './records'
export { cancelDownload, pauseDownload, resumeDownload, type SyncScope } from './service'
export { isOurs } from './records'
