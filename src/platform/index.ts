export { askBrowserToKeep } from './persistentStorage'
export { bluetooth, type Bluetooth, type BluetoothDevice, type BluetoothFault } from './bluetooth'
export { copyText } from './clipboard'
export { device, onNativeEvent, plugin } from './device'
export { events, NoListener, type AppEvents } from './events'
export { dialogs, type DialogOptions } from './feedback/dialogs'
export { reportCutPastes } from './feedback/cutPastes'
export { ignoreDoubleTaps } from './feedback/doubleTaps'
export { vHoldsFocus } from './feedback/focus'
export { vLocked } from './feedback/locked'
export { StoppedWaiting, withLoading, withLongLoading } from './feedback/loading'
export { replaceBrokenPictures } from './feedback/lostPictures'
export { hideToast, shownToast, toast, type ToastOptions } from './feedback/toast'
export { inChinese, wording, type Said, type Text } from './feedback/wording'
export { download, send, type HttpReply, type HttpRequest } from './http'
export { getImageDataFromFilePath, getImageDataFromURL, processNetworkImage } from './imageData'
export { writeAppFile } from './writeAppFile'
export { longestRequest } from './longestRequest'
export { takeNewVersion, watchForNewVersion } from './newVersion'
export { cacheJsonBytes, cacheJson } from './json'
export { takeWindowLock } from './takeWindowLock'
export { pageAddress, parseAddress, PageQuery } from './pages/address'
export { isDrawingError } from './pages/renderErrors'
export { addLayer, useLayer } from './pages/layers'
export { pages, pageStack } from './pages/pages'
export {
  registerOtherPages,
  billName,
  definePages,
  hasPage,
  listedBillKinds,
  registerLater,
  registerPages,
  routeOfModule,
  type PageBill,
  type PageDefinition,
} from './pages/registry'
export type { Page, PageStack } from './pages/stack'
export { tabBar } from './pages/tabBar'
export { rotateScreen } from './rotateScreen'
export { usePageShown } from './pages/shown'
export { usePage } from './pages/usePage'
export { shrinkPicture } from './pictures'
export { playFile } from './playFile'
export { nameInAddress, saveFile } from './saveFile'
export { mayOpenSocket, openSocket } from './socket'
export { storage, stored, storedFamily, type Stored } from './stored'
export { whenIdle } from './whenIdle'
