/** Downloads master data for work without a network: `downloadResources` is the table of kinds. `pauseDownload` and `resumeDownload` pause. */
export { TASK_STATUS } from './downloadTaskHelpers'
export { downloadResources, type Kind } from './kinds'
export { clearDownloads, lastDownloads } from './downloadRecords'
export { cancelDownload, pauseDownload, resumeDownload, type SyncScope } from './service'
export { isOurs } from './downloadRecords'
