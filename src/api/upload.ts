import { call } from './call'
import type { RequestOptions } from './client'
import { messageOf, ServerError } from './errors'
import type { ServicePrefix } from './environment'

interface UploadOptions extends RequestOptions {
  /** The file's name, for blobs that have none. */
  name?: string
  /** The name of its form field; "file" by default. */
  formField?: string
  /** Further fields of the form. */
  fields?: Record<string, string>
}

interface Stored<T> {
  result?: T
  error?: unknown
}
/** The image service may send its JSON as plain text. */
function readAnswer<T>(answer: unknown): Stored<T> | null {
  try {
    return typeof answer === 'string' ? JSON.parse(answer) : (answer as Stored<T> | null)
  } catch {
    return null
  }
}

/** Sends a file in a form. Errors are thrown as by `call`. */
export async function upload<T>(
  service: ServicePrefix | `http${string}`,
  path: string,
  file: Blob,
  { name, formField = 'file', fields, ...options }: UploadOptions = {},
): Promise<T> {
  const form = new FormData()
  for (const [field, value] of Object.entries(fields ?? {})) form.append(field, value)
  form.append(formField, file, name ?? (file as File).name)
  // The file services report errors with status 200 and without "success".
  const reply = readAnswer<T>(await call.post(service, path, form, { ...options, unwrap: 'body' }))
  if (!reply?.result || reply.error) throw new ServerError(messageOf(reply) ?? '上传失败，请重试', reply)
  return reply.result
}
