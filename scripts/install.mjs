// Installs what the project needs and this machine lacks.
import { execFileSync, execSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { findBrowser } from './browser.mjs'

const run = (command, ...args) => execFileSync(command, args, { stdio: 'inherit' })
const succeeds = (command, ...args) => spawnSync(command, args, { stdio: 'ignore' }).status === 0

/** Runs a command in a shell: on Windows npm and npx are scripts. A command that fails has said why. */
export function mustRun(command) {
  // After Ctrl-C npm removes what it has half installed. Before that is done, the next start would fail.
  const ignoreInterrupt = () => {}
  process.on('SIGINT', ignoreInterrupt)
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit' })
  process.off('SIGINT', ignoreInterrupt)
  if (status !== 0) process.exit(status ?? 1)
}

const packagesOf = (lockFile) => (existsSync(lockFile) ? JSON.parse(readFileSync(lockFile, 'utf8')).packages : {})

export function installPackages() {
  const isBefore = (version) => process.versions.node.localeCompare(version, undefined, { numeric: true }) < 0
  // With Node 21.0 to 22.11, npm silently leaves out a part of Vite.
  if (isBefore('20.19') || (isBefore('22.12') && !isBefore('21'))) {
    console.error(`Node 20.19+ or 22.12+ is needed, and this is ${process.version}.`)
    process.exit(1)
  }
  // npm notes at the end of each installation what it has installed. Optional packages may be for other systems.
  const installed = packagesOf('node_modules/.package-lock.json')
  const isThere = ([path, { version, optional }]) => !path || optional || installed[path]?.version === version
  // Vite's own part is optional to npm: an older Node has left it out without a word.
  const hasVite = Object.keys(installed).some((path) => path.startsWith('node_modules/@rolldown/binding-'))
  if (hasVite && Object.entries(packagesOf('package-lock.json')).every(isThere)) return
  console.log('Installing packages…')
  // Debian's npm, 9.2, fails at the "overrides" of package.json, and says that there is no package-lock.json.
  const npm = /^9\.[0-2]\./.test(execSync('npm -v', { encoding: 'utf8' })) ? 'npx -y npm@10' : 'npm'
  mustRun(`${npm} ci --include=dev --loglevel=error`)
}

/** Macs and Windows come with Chinese fonts, and mostly without the program that lists them. */
const hasChineseFont = () => process.platform !== 'linux' || succeeds('sh', '-c', 'fc-list :lang=zh | grep -q .')

/** A browser and a Chinese font for the tests. Where this can't install them it says what to install. */
export function installBrowser() {
  const missing = []
  if (!findBrowser()) missing.push('chromium-headless-shell')
  const hasFont = hasChineseFont()
  if (!hasFont) missing.push('fonts-noto-cjk')
  if (!missing.length) return
  // Ubuntu has no such browser.
  if (process.getuid?.() === 0 && succeeds('grep', '-qx', 'ID=debian', '/etc/os-release')) {
    // Without fontconfig nobody could tell next time that the font is there.
    if (!succeeds('fc-list', '--version')) missing.push('fontconfig')
    run('apt-get', 'update', '-qq')
    run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...missing)
    return
  }
  // Playwright has a browser of its own: once it is there, this takes half a second. As root it installs a font, too.
  const install = `npx playwright-core install --only-shell chromium${hasFont ? '' : ' --with-deps'}`
  const mayInstall = hasFont || process.getuid?.() === 0
  if (mayInstall && spawnSync(install, { shell: true, stdio: 'inherit' }).status === 0) return
  console.error(`The tests need a browser and a Chinese font. Please install them:
  Debian and Ubuntu: ${install}
  any system: Google Chrome (or name another browser in CHROMIUM) and Noto Sans CJK`)
  process.exit(1)
}
