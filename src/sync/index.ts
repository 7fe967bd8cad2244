/** Brings the master data for work without a network onto the device: `downloadResources` can be paused, and goes on after a break. */
export { TASK_STATUS } from './downloadTaskHelpers'
export { downloadResources, type Kind } from './kinds'
export { clearDownloads, lastDownloads } from './records'
export { cancelDownload, pauseDownload, resumeDownload, type SyncScope } from './service'
export { isOurs } from './records'
