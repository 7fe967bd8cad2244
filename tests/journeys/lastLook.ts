import { afterEach } from 'vitest'
import { look, openPages } from './shop'

// What a user would have seen when a journey failed: `.cache/screens/failed …`.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  for (const [index, page] of [...openPages].entries()) {
    await look(
      page,
      `failed ${task.name.replace(/\W+/g, ' ').slice(0, 60)} ${task.result.retryCount ?? 0}-${index}`,
    ).catch(() => {})
  }
})
