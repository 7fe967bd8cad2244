import { call } from '@/api'
import { pageAddress, pages, withLoading } from '@/platform'
import { downloadFile } from './downloadFile'
import { getSuffix, usualViewers, type StoredFile, type Viewers } from './fileKinds'

const usualAddress = async (key: string) =>
  (await call.get<{ previewUrl?: string } | null>('image', 'FileTransfer/GetSignedUrl', { key }))?.previewUrl

/**
 * Shows a file in the page for its kind; one that no page can show, such as a ZIP archive, can be saved. Files are private, and
 * shown by a signed address that soon expires. A service other than the usual one passes that address itself.
 */
export async function openFile(
  file: StoredFile,
  viewers: Viewers = usualViewers,
  addressOf: (key: string) => Promise<string | undefined> = usualAddress,
) {
  const viewer = viewers[getSuffix(file.fileName) ?? '']
  if (!viewer) return downloadFile(file, addressOf)
  // The client has already shown the error.
  const address = await withLoading('加载中', () => addressOf(file.fileUrl)).catch(() => undefined)
  if (address) await pages.openOwn(viewer(address))
}

/** Shows pictures in full screen, beginning with one of them. */
export const openPictures = (previewUrls: string[], current = 0) =>
  pages.root.open(
    pageAddress(
      'pages/mobilePOS/fullScreenImg/fullScreenImg',
      previewUrls.length > 1 ? { type: 1, current, previewUrls } : { type: 1, previewUrl: previewUrls[0] },
    ),
  )
