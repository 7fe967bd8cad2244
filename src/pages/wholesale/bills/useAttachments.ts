import { reactive } from 'vue'
import { pictureUrl } from '@/api'
import type { Bill, Operation } from '@/bills/bill'
import { patch } from '@/common'
import { asFiles, downloadFile, useUploads, type StoredFile } from '@/files'
import { dialogs } from '@/platform'
import type { SaleHeader } from './saleHeader'

const longestName = 50
const mostBytes = 3 * 1024 * 1024

/** The files of a sales order. What is added or removed counts with its next save. */
export function useAttachments(bill: Bill<SaleHeader>) {
  const { t } = bill
  const files = () => (bill.header.saleSoAttachments ?? []) as StoredFile[]
  function set(saleSoAttachments: StoredFile[]) {
    patch(bill.header, { saleSoAttachments })
    bill.isModify = true
  }
  const uploads = useUploads({
    service: asFiles(),
    faultOf({ name, size }) {
      if (size > mostBytes) return t('fileTooLarge', '文件不能超过3MB')
      return name.length > longestName ? t('fileNameTooLong', '文件名不能大于50字符') : undefined
    },
    async keep(stored) {
      await bill.atRest()
      set([...files(), ...stored.map((file) => ({ ...file, remark: '' }))])
    },
  })
  const popup = reactive({ filePopupVisible: false })

  return {
    popup,
    files,
    uploads,

    downloadFile: (file: StoredFile) => downloadFile(file, pictureUrl),
    async fileDel(file: StoredFile) {
      if (await dialogs.destroy(t('sureDeleteFile', '确认删除文件{0}？', file.fileName), t('Delete', '删除')))
        set(files().filter((other) => other !== file && (!file.id || other.id !== file.id)))
    },
    operation(): Operation {
      return {
        text: t('attachments', '附件'),
        run: () => (popup.filePopupVisible = true),
        isHidden: !('saleSoAttachments' in bill.header),
      }
    },
  }
}
