/** How long a step took, in the unit that reads best. */
export function formatDuration(ms?: number) {
  if (!ms) return '-'
  if (ms < 1000) return `${Math.floor(ms)}ms`
  return ms < 60_000 ? `${(ms / 1000).toFixed(1)}s` : `${(ms / 60_000).toFixed(1)}min`
}
