import type { UploadService, StoredFile } from '@/files'
import { upload } from '@/api'
import { chainDocuments, withId } from '.'
import { addressOf } from './addresses'

/**
 * Requests that nobody has agreed on with the chain's gateway yet. The sandbox serves them as they stand here, built like
 * those of the other documents.
 */
const newStores = chainDocuments('PreOpeningShop')

/** Files a new store, or changes one that nobody has sent yet. */
export const saveNewStore = async (id: number, store: object) =>
  (id
    ? await newStores.put<{ id: number }>(withId('/bas/pre/shop/modify', id), store)
    : await newStores.post<{ id: number }>('/bas/pre/shop/add', store)
  ).data

/** Sends it for review: the step "send" of this service. */
export const newStoreReview = '/qz/auditPreShop/aud'

/** Contracts and other files go to the service that gives their signed addresses. */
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
