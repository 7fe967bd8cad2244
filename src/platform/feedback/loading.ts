import { computed, shallowReactive } from 'vue'

const works = shallowReactive<{ text: string }[]>([])

/** What the mask says, or nothing while the user may work. */
export const loadingText = computed(() => works[works.length - 1]?.text)

/** Covers the screen while something must not be disturbed; uncovers it in every outcome. */
export async function withLoading<T>(text: string, work: () => Promise<T>): Promise<T> {
  const entry = { text }
  works.push(entry)
  try {
    return await work()
  } finally {
    works.splice(works.indexOf(entry), 1)
  }
}
