import type { UploadService, StoredFile } from '@/files'
import { upload } from '@/api'
import { withId } from './addresses'
import { chainDocuments } from './gateway'
import { addressOf } from './addresses'

/**
 * Requests that still have to be agreed on with the chain's gateway. The sandbox serves them as they are written here, built like
 * those of the other documents.
 */
const newStores = chainDocuments('PreOpeningShop')

/** The record of a renovation has `checkNote`: else a shop whose renovation was returned reads "已退审" and no reason. */

/** Creates a new store, or changes one that hasn't been sent for review yet. */
export const saveNewStore = async (id: number, store: object) =>
  (id
    ? await newStores.put<{ id: number }>(withId('/bas/pre/shop/modify', id), store)
    : await newStores.post<{ id: number }>('/bas/pre/shop/add', store)
  ).data

/** Sends it for review: the step "send" of this service. */
export const newStoreReview = '/qz/auditPreShop/aud'

/** Uploads contracts and other files to the service that returns their signed addresses. */
export const asChainFiles: UploadService<StoredFile> = {
  async send(file, progress) {
    const [stored] = await upload<{ sourceFileName: string; fileKey: string }[]>(
      addressOf('images'),
      '/FileTransfer/Upload',
      file,
      { router: 'PreOpeningShop', quiet: true, progress },
    )
    if (!stored?.fileKey) throw new Error('')
    return { fileName: stored.sourceFileName, fileUrl: stored.fileKey }
  },
  failed: ({ name }) => ['uploadFailedOf', '{0}上传失败!', name],
}
