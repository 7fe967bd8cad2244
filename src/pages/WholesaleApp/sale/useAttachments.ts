import { reactive } from 'vue'
import { pictureUrl, showError, upload } from '@/api'
import type { Bill, Operation } from '@/bills'
import { dialogs, download, saveFile, toast, withLoading } from '@/platform'
import type { SaleHeader } from './saleHeader'

export interface Attachment {
  id?: number
  fileName: string
  fileUrl: string
  remark: string
}

const longestName = 50
const mostBytes = 3 * 1024 * 1024

/** The files of a sales order. What is added or removed counts with its next save. */
export function useAttachments(bill: Bill<SaleHeader>) {
  const { t } = bill
  const files = () => (bill.header.saleSoAttachments ?? []) as Attachment[]
  function set(saleSoAttachments: Attachment[]) {
    Object.assign(bill.header, { saleSoAttachments })
    bill.isModify = true
  }

  return reactive({
    filePopupVisible: false,
    files,

    async uploadFile(file: File) {
      if (!bill.isModifiable) return
      if (file.size > mostBytes) return toast(t('fileTooLarge', '文件不能超过3MB'))
      try {
        const [sent] = await withLoading(t('uploading', '上传中'), () => upload<{ sourceFileName: string; fileKey: string }[]>('image', 'FileTransfer/Upload', file))
        if (sent.sourceFileName.length > longestName) return toast(t('fileNameTooLong', '文件名不能大于50字符'))
        set([...files(), { fileName: sent.sourceFileName, fileUrl: sent.fileKey, remark: '' }])
      } catch (error) {
        showError(error)
      }
    },
    async downloadFile({ fileName, fileUrl }: Attachment) {
      if (!(await dialogs.confirm({ title: t('Tips', '提示'), content: t('sureDownload', '确认下载文件{0}？', fileName) }))) return
      try {
        saveFile(fileName, await withLoading(t('loading', '加载中'), () => download(pictureUrl(fileUrl), () => {})))
        toast(t('fileSaved', '文件已保存'))
      } catch (error) {
        showError(error)
      }
    },
    async fileDel(file: Attachment) {
      if (await dialogs.destroy(t('sureDeleteFile', '确认删除文件{0}？', file.fileName), t('Delete', '删除'))) set(files().filter((other) => other !== file && (!file.id || other.id !== file.id)))
    },
    operation(): Operation {
      return { text: t('attachments', '附件'), run: () => (this.filePopupVisible = true), isHidden: !('saleSoAttachments' in bill.header) }
    },
  })
}
