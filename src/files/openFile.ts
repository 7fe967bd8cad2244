import { call } from '@/api'
import { pageAddress, pages, withLoading } from '@/platform'
import { getSuffix, usualViewers, type StoredFile, type Viewers } from './fileKinds'

/** Shows a file in the page for its kind; files are kept in private, and shown by an address that soon ends. */
export async function openFile({ fileName, fileUrl }: StoredFile, viewers: Viewers = usualViewers) {
  const viewer = viewers[getSuffix(fileName) ?? '']
  if (!viewer) return
  // The client tells of what fails.
  const signed = await withLoading('加载中', () => call.get<{ previewUrl: string } | null>('image', 'FileTransfer/GetSignedUrl', { key: fileUrl })).catch(() => null)
  if (signed?.previewUrl) await pages.root.open(viewer(signed.previewUrl))
}

/** Shows pictures in full, beginning with one of them. */
export const openPictures = (previewUrls: string[], current = 0) =>
  pages.root.open(pageAddress('pages/mobilePOS/fullScreenImg/fullScreenImg', previewUrls.length > 1 ? { type: 1, current, previewUrls } : { type: 1, previewUrl: previewUrls[0] }))
