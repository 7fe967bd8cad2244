export { TASK_STATUS } from './downloadTaskHelpers'
export { downloadResources, type Kind } from './kinds'
export { clearDownloads, lastDownloads } from './records'
export { cancelDownload, pauseDownload, resumeDownload, type SyncScope } from './service'
