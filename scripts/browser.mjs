// The browser that tests and benches drive.
import { accessSync, constants } from 'node:fs'
import { delimiter, resolve } from 'node:path'

/** The first one, without windows and menus of its own, takes two thirds of the time. */
const names = ['chromium-headless-shell', 'chromium', 'google-chrome']

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Its full path: what `CHROMIUM` names, else what is installed, if anything. */
export function findBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const named = process.env.CHROMIUM
  if (named?.includes('/')) return resolve(named)
  return (named ? [named] : names).flatMap((name) => folders.map((folder) => resolve(folder, name))).find(isProgram)
}
