/** Files and photos of records: uploading and showing them. */
export { downloadFile } from './downloadFile'
export {
  faultOfFile,
  getSuffix,
  kindOfFile,
  usualViewers,
  videoViewers,
  type StoredFile,
  type Viewers,
} from './fileKinds'
export { default as FileList } from './FileList.vue'
export { default as FilePicker } from './FilePicker.vue'
export { openFile, openPictures } from './openFile'
export { default as PhotoSheet } from './PhotoSheet.vue'
export { asFiles, asPhotos, asPrivateFiles, type UploadService } from './uploadServices'
export { uploadsOfForm, useUploads, type Upload, type Uploads } from './useUploads'
