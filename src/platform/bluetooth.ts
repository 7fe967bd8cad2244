import { plugin } from './device'

export interface BluetoothDevice {
  deviceId: string
  name: string
}

export interface BluetoothFault {
  /** 10012: the device didn't answer in time. */
  errCode?: number
}

/** Bluetooth LE as the native shell offers it. Failures are thrown as a `BluetoothFault`. */
export interface Bluetooth {
  /** Fails while Bluetooth is switched off. */
  open(): Promise<void>
  close(): Promise<void>
  /** Calls back for each device found until the search is stopped; some devices are reported more than once. */
  search(found: (device: BluetoothDevice) => void): Promise<void>
  stopSearch(): Promise<void>
  /** The ids of the devices that are connected now. */
  connected(): Promise<string[]>
  connect(deviceId: string, timeout: number): Promise<void>
  disconnect(deviceId: string): Promise<void>
  /** The device's primary services. */
  services(deviceId: string): Promise<string[]>
  /** The characteristics of a service that can be written to. */
  writable(deviceId: string, serviceId: string): Promise<string[]>
  write(deviceId: string, serviceId: string, characteristicId: string, bytes: Uint8Array): Promise<void>
}

/** Undefined in a browser, and in a shell without Bluetooth. */
export const bluetooth = () => plugin<Bluetooth>('Bluetooth')
