import { upload, type Text } from '@/api'
import { shrinkPicture } from '@/platform'
import type { StoredFile } from './fileKinds'

type Progress = (percent: number) => void

/** How to upload one kind of file. */
export interface UploadService<S> {
  send: (file: File, progress: Progress) => Promise<S>
  /** The message for a failed upload; the reason is added to it. */
  failureText: (file: File, place: number) => Text
}

/** Uploads photos after making them smaller, because phones take larger photos than anybody needs. */
export const asPhotos = (maxSize = Infinity, tooLarge = () => '图片大小超过限制'): UploadService<StoredFile> => ({
  async send(photo, progress) {
    const file = await shrinkPicture(photo, 1600)
    if (file.size > maxSize) throw new Error(tooLarge())
    const [stored] = await upload<{ isSuccess: boolean; sourceFileName: string; imagePath: string }[]>(
      'image',
      'ImageUpload/UploadImage',
      file,
      {
        name: `${photo.name.replace(/\.\w+$/, '')}.jpg`,
        quiet: true,
        progress,
      },
    )
    if (!stored?.isSuccess) throw new Error('')
    return { fileName: stored.sourceFileName, fileUrl: stored.imagePath }
  },
  failureText: (_file, place) => ['pictureFailed', '第{0}张图片上传失败!', place],
})

/** Contracts, drawings and other files are uploaded as they are. `query` is for services that store them privately. */
export const asFiles = (query = ''): UploadService<StoredFile> => ({
  async send(file, progress) {
    const [stored] = await upload<{ isSuccess?: boolean; sourceFileName: string; fileKey: string }[]>(
      'image',
      `FileTransfer/Upload${query}`,
      file,
      {
        formField: query ? 'files' : 'file',
        quiet: true,
        progress,
      },
    )
    if (!stored || stored.isSuccess === false) throw new Error('')
    return { fileName: stored.sourceFileName, fileUrl: stored.fileKey }
  },
  failureText: ({ name }) => ['uploadFailedOf', '{0}上传失败!', name],
})

/** Files of records that are only shown by a signed address. */
export const asPrivateFiles = asFiles('?uploadDirectory=default&isPrivateBucket=true')
