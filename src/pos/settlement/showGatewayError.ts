import { ReportedError, showError } from '@/api'
import { toast } from '@/platform'

/** Says what went wrong at a gateway. Its requests keep quiet about the network, for the sake of those that ask again. */
export const showGatewayError = (error: unknown) =>
  error instanceof ReportedError ? toast(error.message) : showError(error)
