import { settings } from '@/api'
import { device, onNativeEvent, plugin } from '@/platform'

/** The handhelds with a built-in reader. */
const newland = 'NLS-MT93'
const models = ['DT50', newland]

export const hasRfid = () => models.includes(device.model)

interface NewlandReader {
  init(): void
  startTagInventory(): void
  stopTagInventory(): void
}

interface PlatformReader {
  init(done: (result: unknown) => void): void
  onInventoryTag(read: (tag: { epc: string }) => void): void
  startInventory(): void
  stopInventory(): void
}

export interface RfidReader {
  start: () => void
  stop: () => void
  /** Stops listening for good. */
  end: () => void
}

/** Decodes a tag's text: two hexadecimal digits for each character, filled up with zeros. */
const decodeTag = (epc: string) =>
  (epc.match(/../g) ?? [])
    .map((pair) => String.fromCharCode(parseInt(pair, 16)))
    .join('')
    .replace(/\0+$/, '')

/** The device's RFID reader, if it has one. It reports the same tag repeatedly while it is near. */
export function openRfidReader(takeCode: (code: string) => void): RfidReader | undefined {
  if (device.model === newland) {
    const reader = plugin<NewlandReader>('NLRFIDModule')
    if (!reader) return void console.error('RFID插件加载失败: NLRFIDModule 不可用')
    reader.init()
    const end = onNativeEvent<{ code?: string }>('RFIDResultListener', ({ code }) => code && takeCode(code))
    return { start: () => reader.startTagInventory(), stop: () => reader.stopTagInventory(), end }
  }
  const reader = plugin<PlatformReader>('TH-PlatformRFID')
  if (!reader) return void console.error('RFID插件加载失败: TH-PlatformRFID 不可用')
  let hasEnded = false
  reader.init(() => {})
  reader.onInventoryTag(({ epc }) => {
    const code = decodeTag(epc)
    // Ignores tags of other systems, which are everywhere.
    if (!hasEnded && code.startsWith(settings.tagPrefix)) takeCode(code)
  })
  return { start: () => reader.startInventory(), stop: () => reader.stopInventory(), end: () => (hasEnded = true) }
}
