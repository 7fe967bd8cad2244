import { computed } from 'vue'
import { pictureUrl } from '@/api'
import { asPhotos, useUploads, type StoredFile } from '@/files'
import { dialogs } from '@/platform'
import type { Bill } from '@/bills/bill'
import type { PurchaseHeader, PurchaseKind } from './kind'

const isPicture = ({ fileName }: StoredFile) => /jpg|jpeg|png|gif/i.test(fileName)

/** The pictures of a bill. They are uploaded at once, and added to the bill with its next save. */
export function usePictures(bill: Bill<PurchaseHeader>, field: NonNullable<PurchaseKind['pictures']>) {
  const { t } = bill
  const attachments = () => bill.header[field] ?? []
  function put(next: StoredFile[]) {
    bill.header[field] = next
    bill.isModify = true
  }
  const urlOf = ({ fileUrl }: StoredFile) => pictureUrl(fileUrl)

  return {
    uploads: useUploads({
      service: asPhotos(1_048_576, () => t('PictureSizeCannotMoreThan1MB', '图片大小限制不能超过1MB')),
      atOnce: 3,
      async keep(stored) {
        await bill.atRest()
        put([...attachments(), ...stored.map((picture) => ({ ...picture, remark: '' }))])
      },
    }),
    photos: computed(() => attachments().filter(isPicture).map(urlOf)),
    async imageDel(url: string) {
      if (
        !bill.isModifiable ||
        !(await dialogs.destroy(t('ConfirmDeletionPicture', '确认删除图片？'), t('Delete', '删除')))
      )
        return
      // New pictures have no id yet, so they are recognised by their address.
      put(attachments().filter((attachment) => urlOf(attachment) !== url))
    },
  }
}
