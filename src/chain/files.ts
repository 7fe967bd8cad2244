import { call, upload } from '@/api'
import type { UploadService, StoredFile } from '@/files'
import { addressOf } from './addresses'

/**
 * Photos and drawings of the chain's documents. They are uploaded unchanged, because the gateway makes photos smaller, and
 * drawings must stay legible.
 */
export const asChainPhotos: UploadService<StoredFile> = {
  async send(file, progress) {
    const [uploadedFile] = await upload<{ sourceFileName: string; imagePath: string }[]>(
      addressOf('images'),
      '/ImageUpload/UploadImageAndCompress',
      file,
      {
        router: 'ShopDecorateApplyForm',
        quiet: true,
        progress,
      },
    )
    if (!uploadedFile?.imagePath) throw new Error('')
    return { fileName: uploadedFile.sourceFileName, fileUrl: uploadedFile.imagePath }
  },
  failureText: (_file, place) => ['chainPictureFailed', '第{0}张图片上传失败', place],
}

/** A signed address of a stored file, which soon expires. */
export const signedUrl = async (key: string) =>
  (await call.get<{ previewUrl?: string } | null>(addressOf('images'), '/FileTransfer/GetSignedUrl', { key }))
    ?.previewUrl
