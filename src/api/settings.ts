import { shallowReactive } from 'vue'
import { send, stored } from '@/platform'
import type { Settings } from './keys'
export type { Settings } from './keys'

const defaults: Settings = {
  chainGateway: '',
  chainExtension: '',
  partnerHosts: [],
  partnerSource: '',
  pickUpProperty: 1706,
  cloudGateway: '',
  chainPictures: '',
  chainTrialPictures: '',
  chainGoods: {
    prod: { category: 1702, model: 1662, series: 1, project: 2 },
    uat: { category: 1707, model: 1630, series: 3, project: 4 },
  },
  areasOf: 14,
  figureRemarks: 104387,
  receiptService: '',
  goodsCompliance: '',
  grossMarginIp: '',
  clientId: 'app',
  passwordKey: '',
  relayed: [],
  trustedHosts: [],
  h5Address: '',
  officeViewer: '',
  imageProxy: '',
  CdnUrl: '',
  originalAPPID: '',
  updateChannel: 'prod',
  appStoreAddress: '',
  packageHosts: [],
  supportSite: '',
  officialAccount: '',
  hotline: '',
  tagPrefix: '',
  receiptPage: '',
  aiService: '',
  printService: 'ws://{host}:8000/c_webskt/',
  userIp: '127.0.0.1',
  designChecker: '',
  demoAccounts: [],
}

const keptSettings = stored<Partial<Settings>>('settings', { in: 'local', until: 'removed' })
const lastGood = keptSettings.get()

/** In force now: the last good ones, until the server's arrive. */
export const settings = shallowReactive<Settings>({ ...defaults, ...lastGood })

let arrived: Promise<void> | undefined
let failed = false

async function ask() {
  failed = false
  const { status, data } = await send({ method: 'GET', url: '/settings.json', timeout: 15_000 })
  if (status !== 200 || !data || typeof data !== 'object') return void (failed = true)
  keptSettings.set(data)
  Object.assign(settings, defaults, data)
}

/** Asks the server for its settings, without holding up the first page. */
export const loadSettings = () => (arrived = ask())

/** Nothing may be sent before it is known where to. Only a device's first start has to wait for that, and asks until it knows. */
export const settingsKnown = () => (lastGood ? undefined : failed ? loadSettings() : arrived)
