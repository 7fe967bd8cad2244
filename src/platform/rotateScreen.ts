type Turning = ScreenOrientation & { lock?: (orientation: string) => Promise<void> }

/** Locks the screen to landscape, or unlocks it. Browsers allow that only in full screen, and some devices never do. */
export async function rotateScreen(isSideways: boolean) {
  const orientation = screen.orientation as Turning | undefined
  try {
    if (isSideways) await orientation?.lock?.('landscape-primary')
    else orientation?.unlock?.()
  } catch {
    // The caller rotates its content itself.
  }
}
