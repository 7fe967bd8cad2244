import type { Text } from '@/api'
import { counterPrinterChoices } from '../printerTypes'
import type { PrintTask } from './task'

const names = { sale: '小票', page: '小票', list: '清单', kitchen: '后厨单', label: '标签' }
export const nameOfPaper = ({ paper }: PrintTask) => names[paper.kind]

export function printerTypeText(printerType: number): Text {
  const { key = '', label = '' } = counterPrinterChoices.find(({ code }) => code === printerType) ?? {}
  return [key, label]
}
export const printerTypeName = (printerType: number) => printerTypeText(printerType)[1]
