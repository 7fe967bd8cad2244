import { ref, shallowRef } from 'vue'
import { dateText, deviceTime } from '@/common'
import {
  errMsg,
  repairDb,
  reportResult,
  runDiagnose,
  salvageDb,
  uploadSalvage,
  type Diagnosis,
  type Salvage,
  type UploadedSalvage,
} from '@/localdb'
import { copyText, dialogs, toast } from '@/platform'
import { choiceText, diagnosisLines, lossText, salvageLines, uploadedName } from './diagnosisLines'

/** The page's actions. Only one runs at a time, and each writes its steps to the log. */
export function useDbDiagnose() {
  const billCode = ref('')
  const isBusy = ref(false)
  const lines = ref<string[]>([])
  const lastDiagnose = shallowRef<Diagnosis | null>(null)
  const lastSalvage = shallowRef<Salvage | null>(null)
  const lastUpload = shallowRef<UploadedSalvage | null>(null)

  function write(...texts: string[]) {
    const time = dateText(deviceTime(), 'H:i:s')
    lines.value.push(...texts.map((text) => `[${time}] ${text}`))
  }

  async function act(failure: string, work: () => Promise<void>, hint = '') {
    isBusy.value = true
    try {
      await work()
    } catch (error) {
      write(`!! ${failure}: ${errMsg(error)}${hint}`)
    } finally {
      isBusy.value = false
    }
  }

  const diagnose = () =>
    act('诊断出错', async () => {
      lastDiagnose.value = null
      write('开始诊断...')
      lastDiagnose.value = await runDiagnose(billCode.value.trim())
      write(...diagnosisLines(lastDiagnose.value))
    })

  const salvage = () =>
    act('抢救失败', async () => {
      lastSalvage.value = null
      write('开始抢救导出(VACUUM INTO)...')
      lastSalvage.value = await salvageDb(billCode.value.trim(), async (made, former) => {
        const [confirmText, cancelText] = ['保留之前的', '用刚导出的']
        const content = choiceText(made, former)
        return (await dialogs.choose({ title: '保留哪一个抢救库', content, confirmText, cancelText })) !== false
      })
      write(...salvageLines(lastSalvage.value))
    })

  const upload = () =>
    act(
      '上传失败',
      async () => {
        write('上传抢救库文件...')
        lastUpload.value = await uploadSalvage()
        write(`上传成功: ${uploadedName(lastUpload.value)} (${lastUpload.value.fileSize} 字节)`)
      },
      '(请先点"抢救导出"生成文件)',
    )

  const report = () =>
    act('上报失败', async () => {
      if (!lastDiagnose.value) return write('请先点"开始诊断"再上报')
      write('上报诊断结果...')
      const payload = { diagnose: lastDiagnose.value, salvage: lastSalvage.value, upload: lastUpload.value }
      const note = lastUpload.value ? `抢救库文件: ${uploadedName(lastUpload.value)}` : ''
      write((await reportResult('diagnose', payload, note)) ? '上报成功' : '!! 上报失败(请检查网络/登录状态)')
    })

  async function copy() {
    if (!lines.value.length) return toast('暂无结果')
    toast((await copyText(lines.value.join('\n'))) ? '已复制' : '复制失败')
  }

  async function repair() {
    const content =
      '将备份损坏库并用抢救库替换恢复数据(需先执行过"抢救导出")。建议先点"上传抢救库"留存。修复后会自动重启。确定执行?'
    if (!(await dialogs.confirm({ title: '一键修复确认', content }))) return
    await act('修复失败', async () => {
      write('开始一键修复...')
      const repaired = await repairDb((loss) => dialogs.destroy(lossText(loss), '仍然修复'))
      if (!repaired) return write('已取消, 没有改动')
      write(`已备份损坏库: ${repaired.backup}`, '主库已替换为抢救库, 修复完成')
      await dialogs.alert({ title: '修复完成', content: '即将重启APP, 重启后请重新进入盘点单确认数据是否恢复' })
      location.reload()
    })
  }

  return { billCode, isBusy, lines, diagnose, salvage, upload, report, copy, repair }
}
