import { isOlder } from '@/common'
import { device, download, plugin } from '@/platform'
import { call } from './call'
import { reachable } from './hosts'
import { settings } from './settings'

export interface Release {
  version: string
  description: string
  /** The package on Android, the page in the store on iOS. */
  url: string
  /** The package's size and hash, where the version service names them. */
  size?: number
  sha256?: string
}

interface AppInstaller {
  /** Passes a package to the system's installer. */
  install(file: Blob): Promise<void>
}
const installer = () => plugin<AppInstaller>('AppInstaller')

async function latestRelease(): Promise<Release> {
  const ask = <T>(method: string) =>
    call.get<T>(
      settings.chainGateway as `http${string}`,
      `/${settings.updateChannel}/nest/api/func/${method}`,
      { updateEnv: 'true' },
      {
        unwrap: 'body',
        quiet: true,
        // A user is waiting to sign in.
        timeout: 4000,
      },
    )
  if (device.platform === 'android') return ask<Release>('getLatestVersion')
  const { version, trackViewUrl, releaseNotes } = await ask<{
    version: string
    trackViewUrl: string
    releaseNotes: string
  }>('iosVersion')
  return { version, description: releaseNotes, url: settings.appStoreAddress || trackViewUrl }
}

/** Packages are only installed from https addresses of the chain's gateway or of a host that the settings name. */
export function canInstall({ url }: Release) {
  const { protocol, origin } = new URL(url)
  if (protocol !== 'https:') return false
  if (device.platform === 'ios') return true
  return (
    !!installer() &&
    [settings.chainGateway, ...settings.packageHosts].some((host) => !!host && new URL(host).origin === origin)
  )
}

/** The release that is newer than this app; undefined in a browser. Throws when the version service doesn't answer. */
export async function newerRelease(): Promise<Release | undefined> {
  if (device.platform === 'web' || !device.appVersion) return undefined
  const latest = await latestRelease()
  return isOlder(device.appVersion, latest.version) ? latest : undefined
}

/**
 * The release that must be installed before the app can be used. Undefined in a browser, and also when the version service
 * doesn't answer or names a package that can't be installed: that must not stop a shop from working.
 */
export async function requiredRelease(): Promise<Release | undefined> {
  try {
    const latest = await newerRelease()
    if (!latest || canInstall(latest)) return latest
    console.warn(`app update: ${latest.version} can't be installed from ${latest.url}`)
  } catch (error) {
    console.warn('app update:', (error as Error).message)
  }
  return undefined
}

async function sha256(file: Blob) {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', await file.arrayBuffer()))
  return [...digest].map((byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** Downloads and installs a release; on iOS it opens the store instead. */
export async function installRelease(release: Release, progress: (percent: number) => void) {
  if (device.platform === 'ios') return void window.open(release.url)
  const file = await download(reachable(release.url), progress)
  const whole = !release.size || file.size === Number(release.size)
  if (!whole || (release.sha256 && (await sha256(file)) !== release.sha256.toLowerCase()))
    throw new Error('incomplete package')
  await installer()!.install(file)
}
