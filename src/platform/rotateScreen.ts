type Turning = ScreenOrientation & { lock?: (orientation: string) => Promise<void> }

/** Has the device lie on its side, or lets it be held as one likes again. Browsers turn only what fills the screen, and some devices never do. */
export async function rotateScreen(isSideways: boolean) {
  const orientation = screen.orientation as Turning | undefined
  try {
    if (isSideways) await orientation?.lock?.('landscape-primary')
    else orientation?.unlock?.()
  } catch {
    // Whoever asked draws it turned.
  }
}
