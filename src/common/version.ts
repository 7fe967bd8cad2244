const parts = (version: string) =>
  version
    .replace(/^\D+/, '')
    .split('.')
    .map((part) => parseInt(part, 10) || 0)

/** Whether a version is older than another, compared part by part: 1.9.9 is older than 1.10.0. */
export function isOlder(installed: string, latest: string) {
  const [mine, theirs] = [parts(installed), parts(latest)]
  for (let index = 0; index < Math.max(mine.length, theirs.length); index++) {
    const difference = (mine[index] ?? 0) - (theirs[index] ?? 0)
    if (difference) return difference < 0
  }
  return false
}
