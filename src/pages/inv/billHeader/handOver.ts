/*
 * Keeps the header and its edited copy in session storage.
 */
import { storage } from '@/platform'

storage.place('session', 'invModifyData', 'invModifyResult')
