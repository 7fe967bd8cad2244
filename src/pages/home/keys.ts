import type { Entry } from '@/components/openEntry'

export interface CommonFunction extends Entry {
  pluginCode: string
  pluginName?: string
}
