import { isRefusal } from '@/changes'
import { device } from '@/platform'

/** Whoever counts from the device's own data waits no longer (ms). */
export const shortPatience = 5000

/**
 * What a count needs, and its device may have as well. In a cellar the reception is often bad: where the back end is silent, the
 * device answers, unless it knows nothing either.
 */
export async function orOnDevice<T>(
  ask: () => Promise<T>,
  own: () => Promise<T>,
  isAny: (found: T) => boolean,
): Promise<T> {
  if (!device.online) return own()
  const asked = ask()
  const isSilent = asked.then(
    () => false,
    (error) => !isRefusal(error),
  )
  const isLate = new Promise<boolean>((resolve) => setTimeout(() => resolve(true), shortPatience))
  if (!(await Promise.race([isSilent, isLate]))) return asked
  const found = await own()
  return isAny(found) ? found : asked
}
