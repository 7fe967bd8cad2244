import { upload, type Text } from '@/api'
import { shrinkPicture } from '@/platform'
import type { StoredFile } from './fileKinds'

type Progress = (percent: number) => void

/** How files of one sort reach their service. */
export interface UploadService<S> {
  send: (file: File, progress: Progress) => Promise<S>
  /** Tells the user that one has failed; the reason is put behind it. */
  failed: (file: File, place: number) => Text
}

/** Photos are made smaller: what a phone takes is too much for the road, and nobody sees the difference. */
export const asPhotos = (most = Infinity, tooLarge = () => '图片大小超过限制'): UploadService<StoredFile> => ({
  async send(photo, progress) {
    const file = await shrinkPicture(photo, 1600)
    if (file.size > most) throw new Error(tooLarge())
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
  failed: (_file, place) => ['pictureFailed', '第{0}张图片上传失败!', place],
})

/** Contracts, drawings and other files go up as they are. `query` is for services that keep them in private. */
export const asFiles = (query = ''): UploadService<StoredFile> => ({
  async send(file, progress) {
    const [stored] = await upload<{ isSuccess?: boolean; sourceFileName: string; fileKey: string }[]>(
      'image',
      `FileTransfer/Upload${query}`,
      file,
      {
        part: query ? 'files' : 'file',
        quiet: true,
        progress,
      },
    )
    if (!stored || stored.isSuccess === false) throw new Error('')
    return { fileName: stored.sourceFileName, fileUrl: stored.fileKey }
  },
  failed: ({ name }) => ['uploadFailedOf', '{0}上传失败!', name],
})

/** The files of records, which only a signed address shows. */
export const asPrivateFiles = asFiles('?uploadDirectory=default&isPrivateBucket=true')
