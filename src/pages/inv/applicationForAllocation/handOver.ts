/*
 * Puts both directions of the header's round trip in session storage.
 */
import { storage } from '@/platform'

storage.place('session', 'setApplicationMainDataStorage', 'setApplicationMainDataBack')
