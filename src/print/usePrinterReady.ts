import { onScopeDispose, watch } from 'vue'
import { toast } from '@/platform'
import { state, type PrintConfig } from '@/store'
import { driverOf, hasDriver } from './drivers'
import { printerTypes } from './printerTypes'

/** Connects and disconnects a printer whose connection takes a while. */
export interface Preparation {
  begin: (config: PrintConfig) => Promise<void>
  end: () => Promise<void>
}

const preparations: Record<number, () => Promise<Preparation>> = {
  [printerTypes.bluetooth]: () => import('./drivers/bluetooth/print').then((module) => module.preparation),
  [printerTypes.usb]: () => import('./drivers/usb').then((module) => module.preparation),
}

/** Connects the till's printer while the first customer is served, and disconnects it when the till is left. */
export function usePrinterReady() {
  let prepared: Promise<Preparation> | undefined
  const release = () => {
    void prepared?.then(({ end }) => end()).catch((error) => console.warn('printer', error))
    prepared = undefined
  }
  const settings = () => state.getInfo

  watch(
    () => `${settings()?.printerType} ${settings()?.printerCode}`,
    () => {
      release()
      const config = settings()
      const printerType = Number(config?.printerType)
      if (!config || !hasDriver(printerType)) return
      // The driver's code is loaded now, and not with the first receipt.
      void driverOf({ printerType }).catch(() => {})
      prepared = preparations[printerType]?.()
      void prepared
        ?.then(({ begin }) => begin(config))
        .catch((error) => {
          console.warn('printer', error)
          toast('打印机没有连接上，请确认它已开机并在附近')
        })
    },
    { immediate: true },
  )
  onScopeDispose(release)
}
