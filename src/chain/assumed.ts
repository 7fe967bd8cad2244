import type { UploadService, StoredFile } from '@/files'
import { upload } from '@/api'
import { withId } from './addresses'
import { chainDocuments } from './gateway'
import { addressOf } from './addresses'

/**
 * Requests that still have to be agreed on with the chain's gateway. They are modelled on those of the chain's other
 * documents, and the sandbox serves them as they are written here.
 */
const newStores = chainDocuments('PreOpeningShop')

/**
 * The record of a renovation is assumed to have `checkNote`. Otherwise a shop whose renovation was returned sees "已退审"
 * without a reason.
 */

/** Creates a new store, or changes one that hasn't been sent for review yet. */
export const saveNewStore = async (id: number, store: object) =>
  (id
    ? await newStores.put<{ id: number }>(withId('/bas/pre/shop/modify', id), store)
    : await newStores.post<{ id: number }>('/bas/pre/shop/add', store)
  ).data

/** The path for the review of new stores. Its step "send" sends a store for review. */
export const newStoreReview = '/qz/auditPreShop/aud'

/** Uploads contracts and other files to the service that returns their signed addresses. */
export const asChainFiles: UploadService<StoredFile> = {
  async send(file, progress) {
    const [uploadedFile] = await upload<{ sourceFileName: string; fileKey: string }[]>(
      addressOf('images'),
      '/FileTransfer/Upload',
      file,
      { router: 'PreOpeningShop', quiet: true, progress },
    )
    if (!uploadedFile?.fileKey) throw new Error('')
    return { fileName: uploadedFile.sourceFileName, fileUrl: uploadedFile.fileKey }
  },
  failureText: ({ name }) => ['uploadFailedOf', '{0}上传失败!', name],
}
