// Uploads files that the user pastes or attaches.
import { invoke } from './invoke.ts';

export class DesktopFileService {
  /**
   * The uploaded file's address, or a JSON record that holds it as `url` or `file_url`. A file needs no reading here: the
   * host gets its bytes, and the window's thread stays free.
   */
  async upload_file(bytes: Uint8Array | Blob, filename: string, contentType: string): Promise<string> {
    return (await invoke('fileUploadFile', bytes, filename, contentType)) as string;
  }
}
