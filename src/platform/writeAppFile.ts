/** Writes a file into a folder of the app's own storage, replacing one of the same name. Throws where the device has no such storage. */
export async function writeAppFile(folder: string, name: string, content: Blob) {
  const root = await navigator.storage.getDirectory()
  const place = await root.getDirectoryHandle(folder, { create: true })
  const writer = await (await place.getFileHandle(name, { create: true })).createWritable()
  await writer.write(content)
  await writer.close()
}
