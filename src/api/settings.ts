import { shallowReactive } from 'vue'
import { patch } from '@/common'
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

/** The current settings: the last valid ones until the server's arrive. */
export const settings = shallowReactive<Settings>({ ...defaults, ...lastGood })

let arrival: Promise<void> | undefined
let hasFailed = false

async function ask() {
  hasFailed = false
  const { status, data } = await send({ method: 'GET', url: '/settings.json', timeout: 15_000 })
  if (status !== 200 || !data || typeof data !== 'object') return void (hasFailed = true)
  keptSettings.set(data)
  patch(settings, defaults, data)
}

/** Loads the server's settings; the first page doesn't wait for them. */
export const loadSettings = () => (arrival = ask())

/** Requests wait for the settings, since these name the hosts. Only the first start of a device has to, and it tries until it gets them. */
export const waitForSettings = () => (lastGood ? undefined : hasFailed ? loadSettings() : arrival)
