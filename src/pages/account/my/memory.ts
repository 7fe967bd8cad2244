import type { Translate } from '@/api'
import { dialogs, toast } from '@/platform'
import { memoryText, readMemory } from '@/platform/memory'

/** Says how much memory the app takes, and of how much. */
export async function tellMemory(t: Translate) {
  try {
    const info = await readMemory()
    toast(t('MemoryUsagePrompt', '应用当前占用内存为{}MB').replace('{}', String(info.appMemory.totalPss)))
    const content = memoryText(info)
    console.warn(content)
    void dialogs.alert({ title: t('memoryUse', '内存使用'), content })
  } catch (error) {
    void dialogs.alert((error as Error).message)
  }
}
