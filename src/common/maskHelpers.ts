/** "138****8000"; the fallback when it isn't a mobile number of eleven digits. */
export function mobileEncryption(mobile: string | null | undefined, mask = '*', fallback = ''): string {
  return mobile?.length === 11 ? mobile.slice(0, 3) + mask.repeat(4) + mobile.slice(-4) : fallback
}

/** "王*", and "欧*明" from three characters on. */
export function nameEncryption(name: string | null | undefined, mask = '*', fallback = ''): string {
  if (!name) return fallback
  const characters = Array.from(name)
  return characters[0] + mask + (characters.length > 2 ? characters[characters.length - 1] : '')
}
