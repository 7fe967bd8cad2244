import { computed, onScopeDispose, ref } from 'vue'
import { call, pictureUrl, showError, upload } from '@/api'
import type { Bill, BillLine } from '@/bills'
import { dialogs, pageAddress, pages, shrinkPicture, toast, usePage, withLoading } from '@/platform'
import type { ReturnHeader } from './damagedReturn'

export const mostPhotos = 3

/** A photo on its way. It stays, failed, until it is sent again or given up. */
export interface Upload {
  lineId: number
  /** Among those that were chosen with it, counted from 1. */
  place: number
  file: Blob
  /** Shows it before it is there. */
  preview: string
  percent: number
  failed: boolean
  /** Where it lies, once it is stored; the line doesn't know of it yet. */
  url?: string
}

export const photosOf = (line?: BillLine) => (line?.picturePaths as string[] | undefined) ?? []

/** The photos of a return's lines. They go up at once, beside the bill, and what becomes of them changes nothing else. */
export function usePhotos(bill: Bill<ReturnHeader>) {
  const { t } = bill
  const page = usePage()
  const uploads = ref<Upload[]>([])
  const currentId = ref(0)
  // The lines are replaced by every load.
  const lineOf = (id: number) => bill.lines.find((line) => line.id === id)
  const uploadsOf = (id: number) => uploads.value.filter((photo) => photo.lineId === id)

  const current = computed(() => uploadsOf(currentId.value))
  /** How many more the open line may get. */
  const room = computed(() => (bill.isModifiable ? mostPhotos - photosOf(lineOf(currentId.value)).length - current.value.length : 0))

  function drop(gone: Upload[]) {
    for (const { preview } of gone) URL.revokeObjectURL(preview)
    uploads.value = uploads.value.filter((photo) => !gone.includes(photo))
  }

  /** What the back end has of a line, from the page of lines that holds it. */
  async function reload(id: number) {
    const index = bill.lines.findIndex((line) => line.id === id)
    if (index < 0) return
    try {
      const { items } = await bill.kind.fetchLines(bill.id, Math.floor(index / 50) * 50)
      const found = items.find((line) => line.id === id)
      const line = lineOf(id)
      if (found && line) Object.assign(line, { picturePath: found.picturePath, picturePaths: found.picturePaths })
    } catch (error) {
      showError(error)
    }
  }

  async function store(photo: Upload) {
    if (photo.url) return
    const file = await shrinkPicture(photo.file, 1600)
    const [stored] = await upload<{ isSuccess: boolean; imagePath: string }[]>('image', 'ImageUpload/UploadImage', file, {
      name: 'photo.jpg', quiet: true, progress: (percent) => (photo.percent = percent),
    })
    if (!stored?.isSuccess) throw new Error('')
    photo.url = pictureUrl(stored.imagePath)
  }

  async function send(lineId: number, photos: Upload[]) {
    for (const photo of photos) Object.assign(photo, { failed: false, percent: 0 })
    const results = await Promise.allSettled(photos.map(store))
    const faults = results.flatMap((result, index) => {
      if (result.status === 'fulfilled') return []
      photos[index].failed = true
      return `第${photos[index].place}张图片上传失败!${(result.reason as Error).message}`
    })
    if (faults.length) toast(faults.join('\n'))

    // Some may have been given up meanwhile, or their line deleted.
    const stored = photos.filter((photo) => photo.url && uploads.value.includes(photo))
    if (!stored.length) return
    const imgPaths = stored.map((photo) => photo.url!)
    let isSaved = false
    try {
      await call.post('inventoryPort', 'InvDefectreqManagement/SaveDefectReqImg', { imgPaths, defectReqDtlId: lineId })
      isSaved = true
      const line = lineOf(lineId)
      if (line) line.picturePaths = [...photosOf(line), ...imgPaths]
    } catch (error) {
      showError(error)
    }
    await reload(lineId)
    // Without an answer they may have been saved all the same.
    const known = photosOf(lineOf(lineId))
    drop(stored.filter((photo) => isSaved || known.includes(photo.url!)))
    for (const photo of stored) photo.failed = true
  }

  page.onLeave(() => !uploads.value.length || dialogs.confirm(t('photosNotUploaded', '还有照片没有上传，确定离开吗？')))
  onScopeDispose(() => drop(uploads.value))

  return {
    shown: page.shown,
    /** None is on its way or has failed. */
    areComplete: () => !uploads.value.length,
    uploadsOf,
    /** The line whose photos are open. */
    currentImgRow: computed({ get: () => lineOf(currentId.value), set: (line) => (currentId.value = line?.id ?? 0) }),
    uploads: current,
    room,

    imageAdd(files: File[]) {
      const lineId = currentId.value
      if (files.length > room.value) toast(t('mostPhotos', '每条明细最多{0}张照片', mostPhotos))
      const before = uploads.value.length
      uploads.value.push(
        ...files.slice(0, room.value).map((file, index) => ({
          lineId, place: index + 1, file, preview: URL.createObjectURL(file), percent: 0, failed: false,
        })),
      )
      return send(lineId, uploads.value.slice(before))
    },
    retry: (photo: Upload) => send(photo.lineId, [photo]),
    giveUp: (photo: Upload) => drop([photo]),
    forgetLine: ({ id }: BillLine) => drop(uploadsOf(id)),

    async imageDel(imgPath: string) {
      const line = lineOf(currentId.value)
      if (!line || !bill.isModifiable) return
      if (!(await dialogs.destroy(t('ConfirmDeletionPicture', '确认删除图片？'), t('Delete', '删除')))) return
      try {
        await withLoading(t('PendingDeletion', '删除中'), () =>
          call.delete('inventoryPort', 'InvDefectreqManagement/DeleteDefectReqImg', { imgPath, defectReqDtlId: line.id }),
        )
        line.picturePaths = photosOf(line).filter((path) => path !== imgPath)
      } catch (error) {
        showError(error)
      }
    },

    view: (url: string) => pages.root.open(pageAddress('pages/mobilePOS/fullScreenImg/fullScreenImg', { type: 1, previewUrl: url })),
  }
}
