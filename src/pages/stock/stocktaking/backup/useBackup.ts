import { call, showError, upload } from '@/api'
import { tableSchemas } from '@/localdb'
import { writeAppFile, toast, withLoading } from '@/platform'
import { pagesOfLines, zoneTotals, type Order } from '@/stocktaking'
import { convertToCSV } from './csv'

interface StoredFile {
  isSuccess: boolean
  sourceFileName: string
  fileKey: string
  fileSize: number
}

/**
 * All lines that the device has counted for an order, inside and outside zones, as they are in the table; nothing if there
 * are none.
 */
async function tableOf(billCode: string) {
  const columns = Object.keys(tableSchemas.stocktakingDetail.cols)
  const parts: string[] = []
  for (const zone of ['', ...(await zoneTotals(billCode)).map((total) => total.locationCode)]) {
    for await (const rows of pagesOfLines(billCode, zone)) parts.push(convertToCSV(columns, rows))
  }
  // Spreadsheets take the text for UTF-8 only with this mark.
  return parts.length ? new Blob(['\uFEFF', `${columns.join()}\r\n`, ...parts], { type: 'text/csv' }) : undefined
}

/** A copy of what was counted, kept by the back end. */
export function useBackup(order: Order) {
  const { t } = order

  async function run() {
    const file = await tableOf(order.header.billCode)
    if (!file) return toast(t('NoStocktakingData', '没有盘点数据'))
    const name = `export_${Date.now()}.csv`
    // A second copy on the device, if it has a place for it, in case the database can't be read one day.
    writeAppFile('csv', name, file).catch(() => {})
    // With a progress callback, the upload may take any time as long as it moves on.
    const options = { name, progress: () => {} }
    const uploadedFile = (await upload<StoredFile[]>('image', 'FileTransfer/Upload', file, options))
      .filter((entry) => entry.isSuccess)
      .pop()
    if (!uploadedFile) return toast(t('uploadFailed', '上传失败，请重试'))
    const body = { stockcountOrderId: order.id, fileName: uploadedFile.sourceFileName, fileUrl: uploadedFile.fileKey }
    await call.post('inventoryPort', 'InvStockcountManagement/CreateFileBackup', body)
    toast(`${t('UploadSuccess', '上传成功')}${order.isSubmitted ? '' : t('notSubmittedYet', '，还没有提交')}`)
  }

  return { uploadData: () => withLoading(t('Uploading1', '上传中'), run).catch(showError) }
}
