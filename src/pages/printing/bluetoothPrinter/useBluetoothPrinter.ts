import { onScopeDispose, ref, shallowRef } from 'vue'
import { showError, useTexts } from '@/api'
import { events, toast, usePage, withLoading, type Bluetooth, type BluetoothDevice } from '@/platform'
import {
  choosePrinter,
  dropPrinter,
  keptPrinters,
  nameOfPrinter,
  openBluetooth,
  printSampleLabels,
  printSampleReceipt,
  type BluetoothKind,
} from '@/print'

const kinds: BluetoothKind[] = ['pos', 'barPrint', 'pricePrint', 'printSET']

/** Finds Bluetooth printers, and remembers one for each kind of paper. */
export function useBluetoothPrinter() {
  const { query, onHide } = usePage()
  const t = useTexts('HomePageAPP')
  const kind = kinds.find((known) => known === query.text('printerType')) ?? 'pos'
  const keptPrinter = keptPrinters[kind]
  const deviceName = ref(nameOfPrinter(kind))
  const devicesList = shallowRef<BluetoothDevice[]>(keptPrinter.devicesList.get() ?? [])
  const isSearch = ref(false)
  let radio: Bluetooth | undefined

  function addDevice({ deviceId, name }: BluetoothDevice) {
    if (!isSearch.value || !name || devicesList.value.some((device) => device.deviceId === deviceId)) return
    devicesList.value = [...devicesList.value, { deviceId, name }]
    keptPrinter.devicesList.set(devicesList.value)
  }

  async function startBluetoothDeviceDiscovery() {
    try {
      radio = await openBluetooth()
      devicesList.value = []
      isSearch.value = true
      await radio.search(addDevice)
    } catch (error) {
      isSearch.value = false
      if (error instanceof Error) showError(error)
      else toast(`${t('SearchDeviceFailed', '搜索设备失败')}${JSON.stringify(error)}`)
    }
  }

  async function stopBluetoothDeviceDiscovery() {
    if (!isSearch.value) return
    isSearch.value = false
    await radio?.stopSearch().catch((fault) => console.warn('bluetooth', fault))
  }
  onHide(stopBluetoothDeviceDiscovery)
  onScopeDispose(stopBluetoothDeviceDiscovery)

  /** The last printer stays chosen until another one has answered. */
  async function connectDevice({ deviceId, name }: BluetoothDevice) {
    await stopBluetoothDeviceDiscovery()
    try {
      await withLoading(t('DeviceConnecting', '设备连接中,请稍候...'), () => choosePrinter(kind, deviceId))
      keptPrinter.deviceName.set(name)
      deviceName.value = name
      events.emit('selectPrinter', { name, deviceId })
      toast(t('BluetoothConnected', '蓝牙连接成功'), { icon: 'success' })
    } catch (error) {
      showError(error)
    }
  }

  async function closeBluetooth() {
    try {
      await withLoading(t('BluetoothDisconnecting', '正在断开蓝牙...'), () => dropPrinter(kind))
    } catch (error) {
      console.warn('bluetooth', error)
      return toast(t('BluetoothNotDisconnected', '断开蓝牙失败'))
    }
    deviceName.value = ''
    devicesList.value = []
    toast(t('BluetoothDisconnected', '断开蓝牙成功'))
  }

  async function pickUpOnce(print: typeof printSampleReceipt, doneText: string) {
    if (!deviceName.value) return toast(t('connectBluetoothPrinter', '请先连接蓝牙打印机'))
    await stopBluetoothDeviceDiscovery()
    try {
      await withLoading(t('Printing', '正在打印中...'), () => print(kind))
      toast(doneText, { icon: 'success' })
    } catch (error) {
      showError(error, '发送数据失败')
    }
  }

  return {
    t,
    deviceName,
    devicesList,
    isSearch,
    startBluetoothDeviceDiscovery,
    stopBluetoothDeviceDiscovery,
    connectDevice,
    closeBluetooth,
    printReceipt: () => pickUpOnce(printSampleReceipt, '打印完成'),
    printLabels: () => pickUpOnce(printSampleLabels, '已打印第3张'),
  }
}
