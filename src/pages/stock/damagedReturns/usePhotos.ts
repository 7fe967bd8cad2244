import { computed, ref } from 'vue'
import { call, pictureUrl, showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { patch } from '@/common'
import { asPhotos, useUploads } from '@/files'
import { dialogs, withLoading } from '@/platform'
import type { ReturnHeader, ReturnLine } from './damagedReturn'

const mostPhotos = 3

export const photosOf = (line?: ReturnLine) => line?.picturePaths ?? []

/** The photos of a return's lines. They're saved at once, separately from the bill, and change nothing else in it. */
export function usePhotos(bill: Bill<ReturnHeader>) {
  const { t } = bill
  const currentId = ref(0)
  // The lines are replaced by every load.
  const lineOf = (id: number): ReturnLine | undefined => bill.lines.find((line) => line.id === id)

  /** Reads a line's photos again, from the page of lines that holds it. */
  async function reload(id: number) {
    const index = bill.lines.findIndex((line) => line.id === id)
    if (index < 0) return
    try {
      const { items } = await bill.kind.fetchLines(bill.id, Math.floor(index / 50) * 50)
      const found: ReturnLine | undefined = items.find((line) => line.id === id)
      const line = lineOf(id)
      if (found && line) patch(line, { picturePath: found.picturePath, picturePaths: found.picturePaths })
    } catch (error) {
      showError(error)
    }
  }

  const uploads = useUploads({
    service: asPhotos(),
    room: (lineId: number) => (bill.isModifiable ? mostPhotos - photosOf(lineOf(lineId)).length : 0),
    full: () => t('mostPhotos', '每条明细最多{0}张照片', mostPhotos),
    async keep(storedPhotos, defectReqDtlId) {
      const urlOf = ({ fileUrl }: { fileUrl: string }) => pictureUrl(fileUrl)
      const imgPaths = storedPhotos.map(urlOf)
      let isSaved = false
      try {
        await call.post('inventoryPort', 'InvDefectreqManagement/SaveDefectReqImg', { imgPaths, defectReqDtlId })
        isSaved = true
        const line = lineOf(defectReqDtlId)
        if (line) line.picturePaths = [...photosOf(line), ...imgPaths]
      } catch (error) {
        showError(error)
      }
      await reload(defectReqDtlId)
      // Without an answer they may have been saved all the same.
      const picturePaths = photosOf(lineOf(defectReqDtlId))
      return isSaved ? [] : storedPhotos.filter((photo) => !picturePaths.includes(urlOf(photo)))
    },
  })

  return {
    uploads,
    /** The line whose photos are open. */
    currentImgRow: computed({ get: () => lineOf(currentId.value), set: (line) => (currentId.value = line?.id ?? 0) }),

    async imageDel(imgPath: string) {
      const line = lineOf(currentId.value)
      if (!line || !bill.isModifiable) return
      if (!(await dialogs.destroy(t('ConfirmDeletionPicture', '确认删除图片？'), t('Delete', '删除')))) return
      try {
        await withLoading(t('PendingDeletion', '删除中'), () =>
          call.delete('inventoryPort', 'InvDefectreqManagement/DeleteDefectReqImg', {
            imgPath,
            defectReqDtlId: line.id,
          }),
        )
        line.picturePaths = photosOf(line).filter((path) => path !== imgPath)
      } catch (error) {
        showError(error)
      }
    },
  }
}
