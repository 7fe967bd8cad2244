// The browser that tests and benches drive.
import { accessSync, constants } from 'node:fs'
import { delimiter, resolve } from 'node:path'

/** In order of preference. The first one has no user interface, and takes two thirds of the time. */
const names = [
  'chromium-headless-shell',
  'chromium',
  'google-chrome',
  // On Macs and Windows browsers aren't in PATH.
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
]

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The browser's full path: the one in `CHROMIUM`, or else an installed browser. If this returns nothing, Playwright starts its own. */
export function findBrowser() {
  // Ubuntu's snap has a /tmp of its own, and wouldn't find the tests' files there.
  const folders = (process.env.PATH ?? '').split(delimiter).filter((folder) => folder !== '/snap/bin')
  const named = process.env.CHROMIUM
  if (named?.includes('/')) return resolve(named)
  return (named ? [named] : names).flatMap((name) => folders.map((folder) => resolve(folder, name))).find(isProgram)
}
