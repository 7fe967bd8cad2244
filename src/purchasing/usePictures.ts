import { computed, onScopeDispose, ref } from 'vue'
import { pictureUrl, upload } from '@/api'
import { dialogs, pageAddress, pages, shrinkPicture, toast, usePage } from '@/platform'
import type { Purchase } from './usePurchase'

interface Attachment {
  id?: number
  fileName: string
  fileUrl: string
  remark: string
}

interface Upload {
  file: File
  /** Among those that were chosen with it, counted from 1. */
  place: number
  preview: string
  percent: number
  failed: boolean
}

const most = 1_048_576
const isPicture = ({ fileName }: Attachment) => /jpg|jpeg|png|gif/i.test(fileName)

/** The pictures of a bill. They go up at once, and reach the bill with its next save. */
export function usePictures({ bill, kind }: Purchase) {
  const { t } = bill
  const page = usePage()
  const uploads = ref<Upload[]>([])
  const attachments = () => (bill.header[kind.pictures!] as Attachment[] | undefined) ?? []
  function put(next: Attachment[]) {
    bill.header[kind.pictures!] = next
    bill.isModify = true
  }
  const urlOf = ({ fileUrl }: Attachment) => pictureUrl(fileUrl)

  function drop(gone: Upload[]) {
    for (const { preview } of gone) URL.revokeObjectURL(preview)
    uploads.value = uploads.value.filter((photo) => !gone.includes(photo))
  }
  onScopeDispose(() => drop(uploads.value))
  page.onLeave(() => !uploads.value.length || dialogs.confirm(t('photosNotUploaded', '还有照片没有上传，确定离开吗？')))

  /** The stored picture; nothing where it is too large. */
  async function store(photo: Upload): Promise<Attachment | undefined> {
    const file = await shrinkPicture(photo.file, 1600)
    if (file.size > most) return void toast(t('PictureSizeCannotMoreThan1MB', '图片大小限制不能超过1MB'))
    const [stored] = await upload<{ isSuccess: boolean; sourceFileName: string; imagePath: string }[]>('image', 'ImageUpload/UploadImage', file, {
      name: `${photo.file.name.replace(/\.\w+$/, '')}.jpg`, quiet: true, progress: (percent) => (photo.percent = percent),
    })
    if (!stored?.isSuccess) throw new Error('')
    return { fileName: stored.sourceFileName, fileUrl: stored.imagePath, remark: '' }
  }

  /** Pictures stand in the order in which they were picked, however fast each has gone up. */
  async function send(photos: Upload[]) {
    for (const photo of photos) Object.assign(photo, { failed: false, percent: 0 })
    const results = await Promise.allSettled(photos.map(store))
    const faults = photos.filter((photo, at) => (photo.failed = results[at].status === 'rejected'))
    if (faults.length) toast(faults.map(({ place }) => t('pictureFailed', '第{0}张图片上传失败!', place)).join('\n'))
    const stored = results.flatMap((result) => (result.status === 'fulfilled' && result.value ? [result.value] : []))
    drop(photos.filter((photo) => !photo.failed))
    if (!stored.length) return
    put([...attachments(), ...stored])
  }

  return {
    uploads,
    photos: computed(() => attachments().filter(isPicture).map(urlOf)),
    imageAdd(files: File[]) {
      const before = uploads.value.length
      uploads.value.push(...files.slice(0, 3).map((file, index) => ({ file, place: index + 1, preview: URL.createObjectURL(file), percent: 0, failed: false })))
      return send(uploads.value.slice(before))
    },
    retry: (photo: Upload) => send([photo]),
    giveUp: (photo: Upload) => drop([photo]),
    async imageDel(url: string) {
      if (!bill.isModifiable || !(await dialogs.destroy(t('ConfirmDeletionPicture', '确认删除图片？'), t('Delete', '删除')))) return
      // New ones have no id yet: the entry itself is meant.
      put(attachments().filter((attachment) => urlOf(attachment) !== url))
    },
    view: (url: string) => pages.root.open(pageAddress('pages/mobilePOS/fullScreenImg/fullScreenImg', { type: 1, previewUrl: url })),
  }
}
export type { Upload as PictureUpload }
